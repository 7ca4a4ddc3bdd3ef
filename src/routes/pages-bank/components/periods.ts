import { formatDate } from '@/utils/format'

/** First day of this month and of the next. */
export function currentMonthRange(today = new Date()): string[] {
  return [0, 1].map((monthOffset) => formatDate(new Date(today.getFullYear(), today.getMonth() + monthOffset, 1)))
}

/** The period in which new applications are. It has a margin, as the backend's date and the time of a retry can differ by days. */
export const recentDateRange = (now = Date.now()): string[] =>
  [-7, 1].map((dayOffset) => formatDate(new Date(now + dayOffset * 86_400_000)))

/** Shown for an empty list, as most records are in other months. */
export const emptyPeriodText = '暂时没有符合条件的数据\n点上方的日期可以查看其他月份'
