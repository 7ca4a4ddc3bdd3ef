import type { Load } from '@/api/settlement'
import { readMoment } from '@/utils/format'
import type { Moment } from '@/utils/format'
import { totalWeight } from '@/components/settlement/loadTotals'

export const SOON = 10

/** Loads whose price has to be fixed within the next days, by the backend's clock. */
export function dueSoon(cars: Load[], now: Moment) {
  const limit = readMoment(now).getTime() + SOON * 86_400_000
  const soon = cars.filter(({ pricingDeadlineTime }) => readMoment(pricingDeadlineTime).getTime() < limit)
  return { count: soon.length, total: totalWeight(soon) }
}
