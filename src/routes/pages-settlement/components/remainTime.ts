import { readMoment } from '@/utils/format'
import type { Moment } from '@/utils/format'

const HOUR = 3_600_000

/** Whole days and hours until a deadline, rounded to the nearest hour; 0 once it has passed. */
export function remainTime(deadline: Moment | undefined, now: Moment = Date.now()): { days: number; hours: number } {
  const hours = Math.max(0, Math.round((readMoment(deadline).getTime() - readMoment(now).getTime()) / HOUR)) || 0
  return { days: Math.floor(hours / 24), hours: hours % 24 }
}
