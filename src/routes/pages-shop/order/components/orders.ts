// Status, total and payments of farm-input orders.
import type { GoodsOrder, GoodsOrderLine, GoodsPayments } from '@/api/farmerGoods'
import { add, div, mul, sub } from '@/utils/decimal'
import type { Numeric } from '@/utils/decimal'

/** An order to show. Orders from some lists lack some of the fields. */
export type ShownOrder = Partial<Omit<GoodsOrder, 'orderDetails'>> & { orderDetails?: Partial<GoodsOrderLine>[] }

interface OrderStatus {
  text: string
  badgeColor?: 'green' | 'gold' | 'blue'
}

/** Status codes of orders that are paid in full. Each code stands for another stage of the pickup. */
const fullyPaidCodes = ['3', '12', '14', '16', '18', '20', '30']

export const ORDER_STATUS_ENUM: Record<string, OrderStatus> = {
  1: { text: '未预付', badgeColor: 'gold' },
  2: { text: '已预付', badgeColor: 'blue' },
  3: { text: '已结清', badgeColor: 'green' },
  4: { text: '待补缴', badgeColor: 'gold' },
  5: { text: '已关闭' },
}

const getStatusCode = (status: GoodsOrder['status'] | undefined) => (fullyPaidCodes.includes(String(status)) ? '3' : String(status))
export const orderStatus = ({ status }: ShownOrder): OrderStatus => ORDER_STATUS_ENUM[getStatusCode(status)] ?? { text: '订单状态' }

/** Whether the user can pay the order in the mall. An order with a contract (`fileOssId`) is already paid. */
export const canPayInMall = ({ status, fileOssId }: ShownOrder) => !fileOssId && ['1', '4', '6'].includes(String(status))

export const orderFilters = [
  { text: '全部', value: 'all' },
  { text: '未预付', value: '1' },
  { text: '已预付', value: '2' },
  { text: '已结清', value: '3' },
]
export const matchesFilter = ({ status }: ShownOrder, filter: string) => filter === 'all' || getStatusCode(status) === filter

export const sumPaidAdvances = ({ orderDetails }: ShownOrder): number =>
  add(0, ...(orderDetails ?? []).map(({ paidAdvanceAmount }) => paidAdvanceAmount))

const isPresent = (amount: Numeric) => amount !== undefined && amount !== null

/** Returns the total of an order, which is in one of several fields. If all are missing, adds up the prices of the goods. */
export function getOrderTotal(order: ShownOrder): Numeric {
  const { totalAmount, orderAmount, advanceAmount, finalPayment } = order
  if (totalAmount !== undefined) return totalAmount
  if (isPresent(orderAmount)) return orderAmount
  if (isPresent(advanceAmount) || isPresent(finalPayment)) return add(0, advanceAmount, finalPayment)
  return add(0, ...(order.orderDetails ?? []).map(({ salesPrice, reserveNum }) => mul(salesPrice, reserveNum)))
}

// ---- payments ----

export const getPercent = (part: Numeric, whole: Numeric): number =>
  Math.min(100, Math.max(0, Math.round(mul(div(part ?? 0, whole ?? 0), 100))))

export function getPayment({ advanceAmount, finalPayment, paidAdvanceAmount, paidFinalPayment }: Partial<GoodsPayments['orders'][number]>) {
  const total = add(0, advanceAmount, finalPayment)
  const paid = add(0, paidAdvanceAmount, paidFinalPayment)
  return { total, paid, unpaid: sub(total, paid), percent: getPercent(paid, total) }
}

const getOrderNumber = ({ orderNo }: ShownOrder) => String(orderNo ?? '').trim()

/** Returns the same order from the list of all orders, where it has more fields. Returns `order` itself if the list doesn't contain it. */
export const findFullOrder = (order: ShownOrder, allOrders: GoodsOrder[]): ShownOrder =>
  (getOrderNumber(order) && allOrders.find((fullOrder) => getOrderNumber(fullOrder) === getOrderNumber(order))) || order
