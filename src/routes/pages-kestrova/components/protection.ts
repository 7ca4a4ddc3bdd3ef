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

/** Says how many days a protection still lasts. The due date is its last day. Empty if the date is missing. */
export function describeDaysLeft(dueDate?: string, now = new Date()): string {
  const daysLeft = Math.round((readMoment(dueDate).setHours(0, 0, 0, 0) - new Date(now).setHours(0, 0, 0, 0)) / DAY_IN_MS)
  if (Number.isNaN(daysLeft)) return ''
  if (daysLeft < 0) return '已到期'
  return daysLeft ? `还剩${daysLeft}天` : '今天是最后一天'
}
