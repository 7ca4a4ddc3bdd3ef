import { readMoment } from '@/utils/format'

/** The days until the end of the year, when the choice of the settlement terms ends. Pass the server's time: the phone's may be wrong. */
export function getChoicePeriod(serverTime: string | number = Date.now()) {
  const currentTime = readMoment(serverTime)
  const year = currentTime.getFullYear()
  const remainingMilliseconds = new Date(year + 1, 0, 1).getTime() - currentTime.getTime()
  return { days: Math.max(0, Math.ceil(remainingMilliseconds / 86_400_000)), deadlineDate: `${year}年12月31日` }
}
