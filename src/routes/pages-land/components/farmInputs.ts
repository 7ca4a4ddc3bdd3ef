// Farm inputs (seed and fertiliser) that a farmer bought for a season, and the form for one purchase. The constants are backend codes.
import type { FarmInputPurchase } from '@/api/land'
import type { Picture } from '@/composables/usePictures'
import { add, div } from '@/utils/decimal'
import { picUrl } from '@/utils/environment'

export const SEED = 1
export const FERTILISER = 2

const toOptions = (...texts: string[]) => texts.map((text, index) => ({ text, value: index + 1 }))
export const inputKinds = toOptions('种子', '化肥')
export const crops = toOptions('玉米', '水稻', '大豆')
export const channels = toOptions('厂家', '经销商', '其他')
export const DEALER = 2
export const OTHER_CHANNEL = 3
export const yesNo = [
  { text: '是', value: 1 },
  { text: '否', value: 0 },
]

const cropPictures = ['yumi1', 'shuidao', 'dadou']
export function getInputPicture({ fgType, seedType }: FarmInputPurchase): string {
  if (Number(fgType) === FERTILISER) return `${picUrl}/static/mainpackage/land/fertilizer.svg`
  const crop = cropPictures[Number(seedType) - 1]
  return crop ? `${picUrl}/static/grain/${crop}.svg` : ''
}

/** Converts a stored weight for display: seed in units of 10,000 grains, fertiliser in tonnes. */
export const toDisplayWeight = ({ fgType, totalWeight }: FarmInputPurchase): number =>
  div(totalWeight ?? 0, Number(fgType) === SEED ? 10_000 : 1000)

export const filterByKind = (farmInputs: FarmInputPurchase[], kind: number) => farmInputs.filter(({ fgType }) => Number(fgType) === kind)

export const getTotalWeight = (farmInputs: FarmInputPurchase[], kind: number): number =>
  add(0, ...filterByKind(farmInputs, kind).map(toDisplayWeight))

// ---- the form for one purchase ----

export interface PurchaseForm {
  /** `SEED` or `FERTILISER`. */
  fgType?: number
  /** Code of the crop; only used for seed. */
  seedType: number
  /** 1 if the purchase belongs to contract farming (订单农业). */
  orderFlag: number
  /** Name of the variety. */
  fgKind: string
  /** Grains per bag of seed, or kilograms per bag of fertiliser. */
  fgSpecification: string
  /** Number of bags. */
  fgQuantity: string
  fgChannel: number
  fgChannelDealer: string
  fgChannelOther: string
  pictures: Picture[]
}

export const createPurchaseForm = (): PurchaseForm => ({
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

export const toPurchaseForm = (farmInput: FarmInputPurchase, pictures: Picture[]): PurchaseForm => ({
  fgType: Number(farmInput.fgType),
  // Fertiliser has no crop. Preselect the first crop, in case the user changes the purchase to seed.
  seedType: Number(farmInput.seedType) || 1,
  orderFlag: Number(farmInput.orderFlag),
  fgKind: farmInput.fgKind ?? '',
  fgSpecification: String(farmInput.fgSpecification ?? ''),
  fgQuantity: String(farmInput.fgQuantity ?? ''),
  fgChannel: Number(farmInput.fgChannel),
  fgChannelDealer: farmInput.fgChannelDealer ?? '',
  fgChannelOther: farmInput.fgChannelOther ?? '',
  pictures,
})

const getAmountError = (name: string, amount: string) => (amount.trim() ? !(Number(amount) > 0) && `${name}必须大于0` : `请输入${name}`)

export const getPurchaseErrors = ({ fgType, fgKind, fgSpecification, fgQuantity, pictures }: PurchaseForm) => ({
  fgType: !fgType && '请选择农资类型',
  fgKind: !fgKind.trim() && '请输入品种',
  fgSpecification: getAmountError('规格', fgSpecification),
  fgQuantity: getAmountError('数量', fgQuantity),
  pictures: !pictures.length && '请上传农资购买凭证',
})

/** Converts the form to the backend's record. The form keeps the chosen crop, in case the user switches back to seed. */
export const toPurchaseRecord = ({ fgType = 0, seedType, ...form }: PurchaseForm, vouchers: string[]) => ({
  fgType,
  seedType: fgType === FERTILISER ? 0 : seedType,
  fgKind: form.fgKind,
  // The fields also accept "12.", which the backend may not.
  fgSpecification: String(Number(form.fgSpecification)),
  fgQuantity: String(Number(form.fgQuantity)),
  orderFlag: form.orderFlag,
  fgChannel: form.fgChannel,
  fgChannelDealer: form.fgChannelDealer,
  fgChannelOther: form.fgChannelOther,
  fgBuyVoucher: vouchers.join(','),
})
