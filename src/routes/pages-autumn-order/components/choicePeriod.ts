import { readMoment } from '@/utils/format'

/** Until the end of the year loads wait for the second step of their settlement; `now` is the server's time. */
export function choicePeriod(now: string | number = Date.now()) {
  const moment = readMoment(now)
  const year = moment.getFullYear()
  const left = new Date(year + 1, 0, 1).getTime() - moment.getTime()
  return { days: Math.max(0, Math.ceil(left / 86_400_000)), deadlineDate: `${year}年12月31日` }
}
