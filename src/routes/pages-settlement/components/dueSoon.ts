import type { Load } from '@/api/settlement'
import { readMoment } from '@/utils/format'
import type { Moment } from '@/utils/format'
import { getTotalWeight } from '@/components/settlement/loadTotals'

export const DUE_SOON_DAYS = 10

/** Number and tonnes of the loads whose price must be fixed within `DUE_SOON_DAYS`. `now` is the backend's time. */
export function summarizeDueSoon(loads: Load[], now: Moment) {
  const limit = readMoment(now).getTime() + DUE_SOON_DAYS * 86_400_000
  const loadsDue = loads.filter(({ pricingDeadlineTime }) => readMoment(pricingDeadlineTime).getTime() < limit)
  return { count: loadsDue.length, tonnes: getTotalWeight(loadsDue) }
}
