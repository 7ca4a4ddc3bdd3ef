import { formatDate } from '@/utils/format'

/** Returns the first day of this month and the first day of the next month. */
export function getCurrentMonthRange(today = new Date()): string[] {
  return [0, 1].map((monthOffset) => formatDate(new Date(today.getFullYear(), today.getMonth() + monthOffset, 1)))
}

/** Returns the period from a week ago until tomorrow, because the backend's date may be ahead of the phone's. */
export const getRecentDateRange = (now = Date.now()): string[] =>
  [-7, 1].map((dayOffset) => formatDate(new Date(now + dayOffset * 86_400_000)))

/** Text for an empty list. It tells the user how to select another month, as lists first show only the current one. */
export const emptyPeriodText = '暂时没有符合条件的数据\n点上方的日期可以查看其他月份'
