// What a subscription protects, until when, and the highest possible loss.
import type { OperationRecord, SubscribeDetail } from '@/api/kestrova'
import { mul } from '@/utils/decimal'
import { readMoment } from '@/utils/format'

export interface Protection {
  tonnes?: number
  agreedPrice?: number
  dueDate?: string
  /** The highest possible loss, yuan. */
  maxLoss?: number
}

export const isInForce = ({ statusValue }: OperationRecord) => statusValue === '已生效'
const isRunning = (record: OperationRecord) => isInForce(record) || ['申购中', '已申购'].includes(record.statusValue ?? '')
/** Includes the new subscription of a renewal. */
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

/** The subscription that is in force or in progress; undefined after its price was locked or it ended. */
export const findRunningSubscription = (records: OperationRecord[]): OperationRecord | undefined =>
  records.find((record) => isSubscription(record) && isRunning(record))

const DAY = 86_400_000

/** Whole days from today until the given date, 0 if it has passed. */
export function countDaysUntil(day?: string, now = Date.now()): number {
  const end = readMoment(day?.slice(0, 10)).getTime() + DAY
  return Number.isNaN(end) ? 0 : Math.max(0, Math.ceil((end - now) / DAY) - 1)
}
