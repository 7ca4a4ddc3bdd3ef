import { formatDate } from '@/utils/format'

/** From the first day of this month to the first of the next. */
export function monthToNext(now = new Date()): string[] {
  return [0, 1].map((ahead) => formatDate(new Date(now.getFullYear(), now.getMonth() + ahead, 1)))
}
