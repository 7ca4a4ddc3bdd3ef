// Orders of farm inputs: how far they are paid, and what they come to.
import type { GoodsOrder, GoodsOrderLine, GoodsPayments } from '@/api/farmerGoods'
import { add, div, mul, sub } from '@/utils/decimal'
import type { Operand } from '@/utils/decimal'

/** What the ledger and the pickups say of the same order lies in both. */
export type ShownOrder = Partial<Omit<GoodsOrder, 'orderDetails'>> & { orderDetails?: Partial<GoodsOrderLine>[] }

interface OrderStatus {
  text: string
  /** Of the mark. */
  kind?: 'good' | 'waits' | 'now'
}

/** Paid in full, however far its pickups are. */
const paidOff = ['3', '12', '14', '16', '18', '20', '30']

export const ORDER_STATUS_ENUM: Record<string, OrderStatus> = {
  1: { text: '未预付', kind: 'waits' },
  2: { text: '已预付', kind: 'now' },
  3: { text: '已结清', kind: 'good' },
  4: { text: '待补缴', kind: 'waits' },
  5: { text: '已关闭' },
}

const shownStatus = (status: GoodsOrder['status'] | undefined) => (paidOff.includes(String(status)) ? '3' : String(status))
export const orderStatus = ({ status }: ShownOrder): OrderStatus => ORDER_STATUS_ENUM[shownStatus(status)] ?? { text: '订单状态' }

/** The mall lists it among what is still to be paid. Its contract comes with the payment. */
export const awaitsPayment = ({ status, fileOssId }: ShownOrder) => !fileOssId && ['1', '4', '6'].includes(String(status))

export const orderFilters = [
  { text: '全部', value: 'all' },
  { text: '未预付', value: '1' },
  { text: '已预付', value: '2' },
  { text: '已结清', value: '3' },
]
export const fitsFilter = ({ status }: ShownOrder, filter: string) => filter === 'all' || shownStatus(status) === filter

export const paidAdvance = ({ orderDetails }: ShownOrder): number =>
  add(0, ...(orderDetails ?? []).map(({ paidAdvanceAmount }) => paidAdvanceAmount))

const isThere = (amount: Operand) => amount !== undefined && amount !== null

/** The backend names it in one way or another; an order without any is summed up. */
export function orderTotal(order: ShownOrder): Operand {
  const { totalAmount, orderAmount, advanceAmount, finalPayment } = order
  if (totalAmount !== undefined) return totalAmount
  if (isThere(orderAmount)) return orderAmount
  if (isThere(advanceAmount) || isThere(finalPayment)) return add(0, advanceAmount, finalPayment)
  return add(0, ...(order.orderDetails ?? []).map(({ salesPrice, reserveNum }) => mul(salesPrice, reserveNum)))
}

// ---- payments ----

export const percentOf = (part: Operand, whole: Operand): number =>
  Math.min(100, Math.max(0, Math.round(mul(div(part ?? 0, whole ?? 0), 100))))

export function paymentOf({ advanceAmount, finalPayment, paidAdvanceAmount, paidFinalPayment }: Partial<GoodsPayments['orders'][number]>) {
  const total = add(0, advanceAmount, finalPayment)
  const paid = add(0, paidAdvanceAmount, paidFinalPayment)
  return { total, paid, left: sub(total, paid), percent: percentOf(paid, total) }
}

const numberOf = ({ orderNo }: ShownOrder) => String(orderNo ?? '').trim()

/** What the ledger knows of an order that another list shows; else what that list has itself. */
export const ledgerOrder = (order: ShownOrder, ledger: GoodsOrder[]): ShownOrder =>
  (numberOf(order) && ledger.find((one) => numberOf(one) === numberOf(order))) || order
