// Rules for price protections: what a subscription covers, and which subscriptions are running.
import type { OperationRecord, SubscribeDetail } from '@/api/kestrova'
import { mul } from '@/utils/decimal'
import { readMoment } from '@/utils/format'

export interface Protection {
  tonnes?: number
  agreedPrice?: number
  dueDate?: string
  /** The highest possible loss in yuan. */
  maxLoss?: number
}

export const isInForce = ({ statusValue }: OperationRecord) => statusValue === '已生效'
const isRunning = (record: OperationRecord) => isInForce(record) || ['申购中', '已申购'].includes(record.statusValue ?? '')
/** Whether the record is a subscription. That includes the second part of a renewal. */
export const isSubscription = ({ typeValue, isXqsg }: OperationRecord) =>
  typeValue === '申购' || typeValue === '重新申购' || Number(isXqsg) === 1

export const getProtection = ({
  openPositionQuantity,
  subscribeQuantity,
  agreedPrice,
  dueDate,
  margin,
  totalMargin,
}: SubscribeDetail): Protection => {
  const tonnes = openPositionQuantity ?? subscribeQuantity
  return { tonnes, agreedPrice, dueDate, maxLoss: totalMargin ?? (margin && tonnes ? mul(margin, tonnes) : undefined) }
}

/** Returns the subscription that is in force or in progress. Undefined if it has ended or its price was locked. */
export const findRunningSubscription = (records: OperationRecord[]): OperationRecord | undefined =>
  records.find((record) => isSubscription(record) && isRunning(record))

const DAY_IN_MS = 86_400_000

/** Returns the number of days from today until `day`. 0 if that day has passed. */
export function countDaysUntil(day?: string, now = Date.now()): number {
  const end = readMoment(day?.slice(0, 10)).getTime() + DAY_IN_MS
  return Number.isNaN(end) ? 0 : Math.max(0, Math.ceil((end - now) / DAY_IN_MS) - 1)
}
