// How farm inputs are fetched: how far an order and each of its pickups are, and what may still be changed.
import type { DictEntry, PickupDetail, PickupOrder, PickupProduct } from '@/api/farmerGoods'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { specOf, unitOf } from './usePackaging'

export interface Progress {
  text: string
  /** Of the mark. */
  color: 'red' | 'orange' | 'blue' | 'green' | 'grey'
}

const unknown: Progress = { text: '--', color: 'red' }

const orderStates: Record<string, Progress> = {
  1: { text: '未预付', color: 'orange' },
  2: { text: '已预付', color: 'blue' },
  3: { text: '待提货', color: 'red' },
  4: { text: '待补缴', color: 'orange' },
  5: { text: '已关闭', color: 'grey' },
  6: { text: '支付失败', color: 'red' },
  12: { text: '待签署', color: 'red' },
  14: { text: '待审批', color: 'red' },
  16: { text: '待发货', color: 'orange' },
  18: { text: '待收货', color: 'blue' },
  20: { text: '待签署', color: 'red' },
  30: { text: '已完成', color: 'grey' },
}
const detailStates: Record<string, Progress> = {
  2: { text: '待发货', color: 'orange' },
  4: { text: '部分发货', color: 'orange' },
  6: { text: '确认收货', color: 'blue' },
  8: { text: '已收货', color: 'green' },
}
const RECEIVED = '8'

export const getOrderStatus = ({ status }: Pick<PickupOrder, 'status'>): Progress => orderStates[toTrimmedText(status)] ?? unknown
export const getPickupDetailStatus = ({ status }: Pick<PickupDetail, 'status'>): Progress => detailStates[toTrimmedText(status)] ?? unknown

export const pickupsOf = ({ orderPickupInfoDTOList }: PickupOrder): PickupDetail[] => orderPickupInfoDTOList ?? []
export const isCompleted = ({ status }: PickupOrder): boolean => toTrimmedText(status) === '30'
/** Its goods can be fetched once all of it is paid. A payment that failed is made again. */
export const isToPay = ({ status }: PickupOrder): boolean => ['1', '2', '4', '6'].includes(toTrimmedText(status))
/** Until the notice is signed. */
export const canOperatePickup = ({ status }: PickupOrder): boolean => ['3', '12'].includes(toTrimmedText(status))
export const isReceivable = ({ status }: PickupDetail): boolean => toTrimmedText(status) === '6'

const allReceived = (order: PickupOrder) =>
  !!pickupsOf(order).length && pickupsOf(order).every(({ status }) => toTrimmedText(status) === RECEIVED)

export const TO_SIGN = '待签署'

/** What a pickup's mark says, if it has one. Once everything is there, the first one leads to the signature for all. */
export function shownState(order: PickupOrder, index: number): (Progress & { /** A tap leads on. */ leads?: boolean }) | undefined {
  const pickup = pickupsOf(order)[index]
  // Before the notice is signed nothing is known of it.
  if (isCompleted(order) || !toTrimmedText(pickup.status)) return undefined
  const state = getPickupDetailStatus(pickup)
  if (!allReceived(order)) return { ...state, leads: isReceivable(pickup) }
  return index ? undefined : { ...state, text: TO_SIGN, leads: true }
}

// ---- filters ----

export const pickupFilters = [
  { text: '全部', value: 'all' },
  { text: '待签署', value: 'sign' },
  { text: '配送中', value: 'delivery' },
  { text: '已完成', value: 'completed' },
]

export function fitsPickupFilter(order: PickupOrder, filter: string): boolean {
  const { text } = getOrderStatus(order)
  if (filter === 'sign') return text === TO_SIGN
  if (filter === 'completed') return isCompleted(order)
  if (filter !== 'delivery') return true
  const isUnderWay = (pickup: PickupDetail) => ['2', '4', '6'].includes(toTrimmedText(pickup.status))
  return ['待发货', '待收货'].includes(text) || pickupsOf(order).some(isUnderWay)
}

// ---- goods ----

export const productsOf = ({ productInfoDTOList, orderDetails }: PickupOrder): PickupProduct[] =>
  (productInfoDTOList?.length ? productInfoDTOList : orderDetails) ?? []

/** By its line of the order: the same product may have been ordered in two packagings. */
function productOf(order: PickupOrder, { farmerGoodsOrderDetailId: id, productName }: PickupDetail): PickupProduct | undefined {
  const products = productsOf(order)
  return (
    products.find((product) => toTrimmedText(id) && toTrimmedText(product.farmerGoodsOrderDetailId) === toTrimmedText(id)) ??
    products.find((product) => toTrimmedText(product.productName) === toTrimmedText(productName))
  )
}

export function goodsOf(order: PickupOrder, pickup: PickupDetail, packaging: DictEntry[]) {
  const product = productOf(order, pickup)
  const unit = product ? unitOf(product.packagingSpec, packaging) || product.packagingSpecRemark || '' : ''
  return {
    spec: specOf(product?.packagingSpec, packaging),
    quantity: toTrimmedText(pickup.pickupNum) ? `${pickup.pickupNum}${unit}` : '--',
    deliveries: (pickup.farmerGoodsPickupDeliveryItemList ?? []).map(({ actualDeliveryTime, deliveryAddressDesc, deliveryQty }) =>
      [actualDeliveryTime?.slice(0, 10), deliveryAddressDesc, toTrimmedText(deliveryQty) && `发货${deliveryQty}${unit}`]
        .filter(Boolean)
        .join(' '),
    ),
  }
}

export const dayOf = ({ latestPickupDate }: PickupDetail): string => toTrimmedText(latestPickupDate).slice(0, 10)
