import { watch } from 'vue'
import { announce } from '@/utils/feedback'

/** Remaining seconds at which the time is announced. More announcements would interrupt the screen reader too often. */
const ANNOUNCED_SECONDS = [30, 5]

/** Announces to screen readers how long an offer is still valid. */
export function useTimeAnnouncements(secondsLeft: () => number): void {
  watch(secondsLeft, (current, previous) => {
    if (current && ANNOUNCED_SECONDS.some((seconds) => previous > seconds && current <= seconds)) announce(`还剩${current}秒`)
  })
}
