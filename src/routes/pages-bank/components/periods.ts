import { formatDate } from '@/utils/format'

/** From the first day of this month to the first of the next. */
export function monthToNext(now = new Date()): string[] {
  return [0, 1].map((ahead) => formatDate(new Date(now.getFullYear(), now.getMonth() + ahead, 1)))
}

/** Where one's newest applications stand. The backend's day may have begun already, and a phone that slept asks days later. */
export const theseDays = (now = Date.now()): string[] => [-7, 1].map((ahead) => formatDate(new Date(now + ahead * 86_400_000)))

/** In place of an empty list: most have their records in other months. */
export const noneInPeriod = '暂时没有符合条件的数据\n点上方的日期可以查看其他月份'
