// What a subscription protects, for how long, and what it can cost.
import type { OperationRecord, SubscribeDetail } from '@/api/kestrova'
import { mul } from '@/utils/decimal'
import { readMoment } from '@/utils/format'

export interface Protection {
  tonnes?: number
  agreedPrice?: number
  dueDate?: string
  /** Yuan: all that can be lost, whatever the market does. */
  atRisk?: number
}

export const isInForce = ({ statusValue }: OperationRecord) => statusValue === '已生效'
const isRunning = (record: OperationRecord) => isInForce(record) || ['申购中', '已申购'].includes(record.statusValue ?? '')
/** Also the new one of a renewal. */
export const isSubscription = ({ typeValue, isXqsg }: OperationRecord) =>
  typeValue === '申购' || typeValue === '重新申购' || Number(isXqsg) === 1

export const protectionIn = ({
  openPositionQuantity,
  subscribeQuantity,
  agreedPrice,
  dueDate,
  margin,
  totalMargin,
}: SubscribeDetail): Protection => {
  const tonnes = openPositionQuantity ?? subscribeQuantity
  return { tonnes, agreedPrice, dueDate, atRisk: totalMargin ?? (margin && tonnes ? mul(margin, tonnes) : undefined) }
}

/** The subscription that protects now, or is about to; nothing once its price is locked or it has ended. */
export const runningSubscription = (records: OperationRecord[]): OperationRecord | undefined =>
  records.find((record) => isSubscription(record) && isRunning(record))

const DAY = 86_400_000

/** Whole days until the end of a day; none once it has passed. */
export function daysUntil(day?: string, now = Date.now()): number {
  const end = readMoment(day?.slice(0, 10)).getTime() + DAY
  return Number.isNaN(end) ? 0 : Math.max(0, Math.ceil((end - now) / DAY) - 1)
}
