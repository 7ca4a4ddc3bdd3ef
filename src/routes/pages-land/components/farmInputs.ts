// Farm inputs that a farmer bought for a season: seed and fertiliser, under the codes of the backend.
import type { FarmStock } from '@/api/land'
import type { Picture } from '@/composables/usePictures'
import { add, div } from '@/utils/decimal'
import { picUrl } from '@/utils/environment'

export const SEED = 1
export const FERTILISER = 2

const list = (...texts: string[]) => texts.map((text, index) => ({ text, value: index + 1 }))
export const inputKinds = list('种子', '化肥')
export const crops = list('玉米', '水稻', '大豆')
export const channels = list('厂家', '经销商', '其他')
export const DEALER = 2
export const OTHER_CHANNEL = 3
export const yesNo = [
  { text: '是', value: 1 },
  { text: '否', value: 0 },
]

const cropPictures = ['yumi1', 'shuidao', 'dadou']
export function inputPicture({ fgType, seedType }: FarmStock): string {
  if (Number(fgType) === FERTILISER) return `${picUrl}/static/mainpackage/land/fertilizer.svg`
  const crop = cropPictures[Number(seedType) - 1]
  return crop ? `${picUrl}/static/grain/${crop}.svg` : ''
}

/** Seed is shown in ten thousand grains, fertiliser in tonnes. */
export const shownWeight = ({ fgType, totalWeight }: FarmStock): number => div(totalWeight ?? 0, Number(fgType) === SEED ? 10_000 : 1000)

export const stocksOf = (stocks: FarmStock[], type: number) => stocks.filter(({ fgType }) => Number(fgType) === type)

export const sumOf = (stocks: FarmStock[], type: number): number => add(0, ...stocksOf(stocks, type).map(shownWeight))

// ---- one record as it is typed ----

export interface InputForm {
  fgType?: number
  seedType: number
  orderFlag: number
  fgKind: string
  fgSpecification: string
  fgQuantity: string
  fgChannel: number
  fgChannelDealer: string
  fgChannelOther: string
  pictures: Picture[]
}

export const newInput = (): InputForm => ({
  seedType: 1,
  orderFlag: 0,
  fgKind: '',
  fgSpecification: '',
  fgQuantity: '',
  fgChannel: 1,
  fgChannelDealer: '',
  fgChannelOther: '',
  pictures: [],
})

export const storedInput = (stock: FarmStock, pictures: Picture[]): InputForm => ({
  fgType: Number(stock.fgType),
  // Fertiliser has none.
  seedType: Number(stock.seedType) || 1,
  orderFlag: Number(stock.orderFlag),
  fgKind: stock.fgKind ?? '',
  fgSpecification: String(stock.fgSpecification ?? ''),
  fgQuantity: String(stock.fgQuantity ?? ''),
  fgChannel: Number(stock.fgChannel),
  fgChannelDealer: stock.fgChannelDealer ?? '',
  fgChannelOther: stock.fgChannelOther ?? '',
  pictures,
})

export const inputErrors = ({ fgType, fgKind, fgSpecification, fgQuantity, pictures }: InputForm) => ({
  fgType: !fgType && '请选择农资类型',
  fgKind: !fgKind.trim() && '请输入品种',
  fgSpecification: !fgSpecification.trim() && '请输入规格',
  fgQuantity: !fgQuantity.trim() && '请输入数量',
  pictures: !pictures.length && '请上传农资购买凭证',
})

/** The form stays as it is: who goes back from fertiliser to seed finds the crop chosen before. */
export const inputToSend = ({ fgType = 0, seedType, ...form }: InputForm, vouchers: string[]) => ({
  fgType,
  seedType: fgType === FERTILISER ? 0 : seedType,
  fgKind: form.fgKind,
  fgSpecification: form.fgSpecification,
  fgQuantity: form.fgQuantity,
  orderFlag: form.orderFlag,
  fgChannel: form.fgChannel,
  fgChannelDealer: form.fgChannelDealer,
  fgChannelOther: form.fgChannelOther,
  fgBuyVoucher: vouchers.join(','),
})
