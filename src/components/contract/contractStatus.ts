// The names of the states of contracts, add-ons, pricings and advances.
import { picUrl } from '@/utils/environment'

/** The backend sends the same code sometimes as a number, sometimes as a text. */
export type StatusCode = string | number | null | undefined

type NamesByCode = Readonly<Record<string | number, string | undefined>>

// ---- names of states and to-dos, by code ----

/** States on the card of a contract, by its `showStatus`. */
export const contractStatus: NamesByCode = {
  1: '待签署',
  2: '待审核',
  3: '履约中',
  4: '回粮中',
  5: '已完成',
  6: '已失败',
  7: '已结束',
  8: '已关闭',
  9: '已取消',
}

/** What a to-do asks the seller to sign, by the to-do's type. These types aren't the codes of `ContractKind`. */
export const todoSignType: NamesByCode = {
  1: '夏季一口价合同',
  2: 'Plumyr合同',
  3: 'Trovell合同',
  4: '秋季订单合同',
  5: '秋季订单期货合同',
  6: '秋季订单挂牌再点价合同',
  7: '秋季订单期货再点价合同',
  8: '期货变更合同',
  9: '预付款',
  10: '结算单',
  11: '基础价期货再点价合同',
  12: '夏季期货点价合同',
  13: 'Trovell合同',
}

/** The kind of pricing that a to-do asks for, by the type of the to-do. */
export const todoPriceType: NamesByCode = {
  1: '夏季一口价',
  2: '基础价期货再点价',
  3: '基础价挂牌再点价',
  4: 'Trovell点价',
  5: '期货点价',
}

export const plumyrStatus: NamesByCode = {
  0: '申购中',
  1: '待签署',
  2: '审核中',
  3: '保障中',
  4: '待确认',
  5: '点价中',
  6: '已成交',
  7: '撤销中',
  8: '已失败',
}

export const trovellStatus: NamesByCode = {
  0: '已申购',
  1: '待签署',
  2: '待审核',
  3: '待点价',
  4: '待确认',
  5: '点价中',
  6: '点价完成',
  7: '撤销中',
  8: '已失败',
}

/** States of a futures pricing. */
export const priceStatus: NamesByCode = {
  1: '点价中',
  2: '点价成功',
  5: '撤销中',
  6: '已撤销',
  7: '点价失败',
}

/** States of a summer contract, by its `status`. 13 and 14 have no name. */
export const summerOrderStatus = [
  { label: '待签署', value: ['0', '1'] },
  { label: '待审核', value: ['2', '3', '4', '5', '6', '7'] },
  { label: '履约中', value: ['8'] },
  { label: '待确认', value: ['9'] },
  { label: '已完成', value: ['10'] },
  { label: '已失败', value: ['11', '12'] },
  { label: '已取消', value: ['15'] },
  { label: '已关闭', value: ['16'] },
]

export const getSummerStatusName = (status: StatusCode): string =>
  summerOrderStatus.find(({ value }) => value.includes(String(status)))?.label ?? ''

// ---- states that are also the options of a filter ----

export interface StatusOption<Value> {
  name: string
  /** Sent to the backend if the user filters a list by this state. The first option stands for all states. */
  value: Value
  /** Address of the icon before the name. */
  icon?: string
  /** Address of the picture in the card's corner. */
  flag?: string
  /** Two lines that the card shows while the backend processes the seller's request. */
  tip?: readonly string[]
}

const toFuturesIconUrl = (name: string) => `${picUrl}/static/20241026/future-icon/${name}.png`
const toProtectionIconUrl = (name: string) => `${picUrl}/static/20241026/delivery-icon/${name}.png`
const processingTip = ['系统处理中', '请等待反馈结果']

/** States of a futures contract. */
export const forwardStatus: StatusOption<string[]>[] = [
  { name: '全部', value: [] },
  { name: '待签署', value: ['0', '1'], icon: toFuturesIconUrl('toSigned'), flag: toFuturesIconUrl('toSigned-flag') },
  {
    name: '待审核',
    value: ['2', '3', '4', '5', '6', '7'],
    icon: toFuturesIconUrl('pending'),
    flag: toFuturesIconUrl('pending-flag'),
    tip: processingTip,
  },
  { name: '履约中', value: ['8'], icon: toFuturesIconUrl('progress') },
  { name: '待确认', value: ['9'], icon: toFuturesIconUrl('toConfirmed') },
  { name: '已完成', value: ['10'], icon: toFuturesIconUrl('success') },
  { name: '已失败', value: ['11', '12'], icon: toFuturesIconUrl('fail'), flag: toFuturesIconUrl('fail-flag') },
]

/** States of a price protection. */
export const deliveryStatus: StatusOption<number | null>[] = [
  { name: '全部', value: null },
  { name: '已申购', value: 0, icon: toProtectionIconUrl('icon-4'), flag: toProtectionIconUrl('flag-4'), tip: processingTip },
  { name: '待签署', value: 1, icon: toProtectionIconUrl('icon-1'), flag: toProtectionIconUrl('flag-1') },
  { name: '待审核', value: 2, icon: toProtectionIconUrl('icon-4'), flag: toProtectionIconUrl('flag-4'), tip: processingTip },
  { name: '待点价', value: 3, icon: toProtectionIconUrl('icon-5'), flag: toProtectionIconUrl('flag-5') },
  { name: '待确认', value: 4, icon: toProtectionIconUrl('icon-4'), flag: toProtectionIconUrl('flag-4') },
  { name: '点价中', value: 5, icon: toProtectionIconUrl('icon-3'), flag: toProtectionIconUrl('flag-3'), tip: processingTip },
  { name: '已成交', value: 6, icon: toProtectionIconUrl('icon-4') },
  { name: '撤销中', value: 7, icon: toProtectionIconUrl('icon-4'), flag: toProtectionIconUrl('flag-4') },
  { name: '已失败', value: 8, icon: toFuturesIconUrl('fail') },
]

/** States of a futures pricing, including its settlement. */
export const forwardSettleStatus: StatusOption<number | number[]>[] = [
  { name: '全部', value: [1, 2, 5, 6, 7] },
  { name: '点价中', value: 1 },
  { name: '点价成功', value: 2 },
  { name: '结算中', value: 3 },
  { name: '已结算', value: 4 },
  { name: '撤销中', value: 5 },
  { name: '已撤销', value: 6 },
  { name: '点价失败', value: 7 },
]

export const advanceStatus: StatusOption<number | ''>[] = [
  { name: '全部', value: '' },
  { name: '待签署', value: 1 },
  { name: '已签署', value: 2 },
  { name: '已完成', value: 3 },
]

/** Creates a function that finds the option of a status code. Skips the first option: "all" isn't a state. */
const createOptionFinder =
  <Value>([, ...options]: StatusOption<Value>[]) =>
  (status: StatusCode) =>
    options.find(({ value }) => [value].flat().some((code) => String(code) === String(status)))

// These functions return a state's option or name. As in the backend, "forward" is a futures contract, "delivery" a price protection.
export const toChartForwardInfo = createOptionFinder(forwardStatus)
export const toChartDeliveryInfo = createOptionFinder(deliveryStatus)

const createNameFinder = (find: (status: StatusCode) => { name: string } | undefined) => (status: StatusCode) => find(status)?.name ?? ''

export const toChartForward = createNameFinder(toChartForwardInfo)
export const toChartDelivery = createNameFinder(toChartDeliveryInfo)
export const toChartForwardSettle = createNameFinder(createOptionFinder(forwardSettleStatus))
export const toChartAdvance = createNameFinder(createOptionFinder(advanceStatus))
