// Status and goods of farm-input orders and their pickups, and what the farmer can still change.
import type { DictEntry, PickupDetail, PickupOrder, PickupProduct } from '@/api/farmerGoods'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { getSpec, getUnit } from './usePackagingNames'

export interface StatusText {
  text: string
  badgeColor: 'bright-red' | 'gold' | 'blue' | 'green' | 'grey'
}

const unknownStatus: StatusText = { text: '--', badgeColor: 'bright-red' }

const orderStates: Record<string, StatusText> = {
  1: { text: '未预付', badgeColor: 'gold' },
  2: { text: '已预付', badgeColor: 'blue' },
  3: { text: '待提货', badgeColor: 'bright-red' },
  4: { text: '待补缴', badgeColor: 'gold' },
  5: { text: '已关闭', badgeColor: 'grey' },
  6: { text: '支付失败', badgeColor: 'bright-red' },
  12: { text: '待签署', badgeColor: 'bright-red' },
  14: { text: '待审批', badgeColor: 'bright-red' },
  16: { text: '待发货', badgeColor: 'gold' },
  18: { text: '待收货', badgeColor: 'blue' },
  20: { text: '待签署', badgeColor: 'bright-red' },
  30: { text: '已完成', badgeColor: 'grey' },
}
const detailStates: Record<string, StatusText> = {
  2: { text: '待发货', badgeColor: 'gold' },
  4: { text: '部分发货', badgeColor: 'gold' },
  6: { text: '确认收货', badgeColor: 'blue' },
  8: { text: '已收货', badgeColor: 'green' },
}
const RECEIVED = '8'

export const getOrderStatus = ({ status }: Pick<PickupOrder, 'status'>): StatusText => orderStates[toTrimmedText(status)] ?? unknownStatus
export const getPickupDetailStatus = ({ status }: Pick<PickupDetail, 'status'>): StatusText =>
  detailStates[toTrimmedText(status)] ?? unknownStatus

export const getPickups = ({ orderPickupInfoDTOList }: PickupOrder): PickupDetail[] => orderPickupInfoDTOList ?? []
export const isCompleted = ({ status }: PickupOrder): boolean => toTrimmedText(status) === '30'
/** Whether the farmer still has to pay for the order, and can't add pickups yet. Status 6 means that a payment has failed. */
export const needsPayment = ({ status }: PickupOrder): boolean => ['1', '2', '4', '6'].includes(toTrimmedText(status))
/** Whether the farmer can add, change and delete pickups. That is possible until they sign the pickup notice. */
export const canOperatePickup = ({ status }: PickupOrder): boolean => ['3', '12'].includes(toTrimmedText(status))
export const isReceivable = ({ status }: PickupDetail): boolean => toTrimmedText(status) === '6'

const areAllReceived = (order: PickupOrder) =>
  !!getPickups(order).length && getPickups(order).every(({ status }) => toTrimmedText(status) === RECEIVED)

export const TO_SIGN_TEXT = '待签署'

/** Returns the status badge of a pickup. Once all pickups are received, only the first one has a badge: a button to sign for all. */
export function getStatusBadge(order: PickupOrder, index: number): (StatusText & { isButton?: boolean }) | undefined {
  const pickup = getPickups(order)[index]
  // A pickup has no status before the pickup notice is signed.
  if (isCompleted(order) || !toTrimmedText(pickup.status)) return undefined
  const state = getPickupDetailStatus(pickup)
  if (!areAllReceived(order)) return { ...state, isButton: isReceivable(pickup) }
  return index ? undefined : { ...state, text: TO_SIGN_TEXT, isButton: true }
}

// ---- filters ----

export const pickupFilters = [
  { text: '全部', value: 'all' },
  { text: '待签署', value: 'sign' },
  { text: '配送中', value: 'delivery' },
  { text: '已完成', value: 'completed' },
]

export function matchesPickupFilter(order: PickupOrder, filter: string): boolean {
  const { text } = getOrderStatus(order)
  if (filter === 'sign') return text === TO_SIGN_TEXT
  if (filter === 'completed') return isCompleted(order)
  if (filter !== 'delivery') return true
  const isInDelivery = (pickup: PickupDetail) => ['2', '4', '6'].includes(toTrimmedText(pickup.status))
  return ['待发货', '待收货'].includes(text) || getPickups(order).some(isInDelivery)
}

// ---- goods ----

export const getProducts = ({ productInfoDTOList, orderDetails }: PickupOrder): PickupProduct[] =>
  (productInfoDTOList?.length ? productInfoDTOList : orderDetails) ?? []

/** Finds a pickup's product by its line in the order, because an order can contain the same product in two packagings. */
function findProduct(order: PickupOrder, { farmerGoodsOrderDetailId: id, productName }: PickupDetail): PickupProduct | undefined {
  const products = getProducts(order)
  return (
    products.find((product) => toTrimmedText(id) && toTrimmedText(product.farmerGoodsOrderDetailId) === toTrimmedText(id)) ??
    products.find((product) => toTrimmedText(product.productName) === toTrimmedText(productName))
  )
}

export function getGoods(order: PickupOrder, pickup: PickupDetail, packaging: DictEntry[]) {
  const product = findProduct(order, pickup)
  const unit = product ? getUnit(product.packagingSpec, packaging) || product.packagingSpecRemark || '' : ''
  return {
    spec: getSpec(product?.packagingSpec, packaging),
    quantity: toTrimmedText(pickup.pickupNum) ? `${pickup.pickupNum}${unit}` : '--',
    deliveries: (pickup.farmerGoodsPickupDeliveryItemList ?? []).map(({ actualDeliveryTime, deliveryAddressDesc, deliveryQty }) =>
      [actualDeliveryTime?.slice(0, 10), deliveryAddressDesc, toTrimmedText(deliveryQty) && `发货${deliveryQty}${unit}`]
        .filter(Boolean)
        .join(' '),
    ),
  }
}

export const getLatestDay = ({ latestPickupDate }: PickupDetail): string => toTrimmedText(latestPickupDate).slice(0, 10)
