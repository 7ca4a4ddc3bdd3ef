import { watch } from 'vue'
import { announce } from '@/utils/feedback'

/** At which seconds: more often it would drown what is being read. */
const TOLD = [30, 5]

/** Whoever hears the app instead of seeing it is told now and then how long an offer still stands. */
export function useTimeAnnouncements(secondsLeft: () => number): void {
  watch(secondsLeft, (left, before) => {
    if (left && TOLD.some((seconds) => before > seconds && left <= seconds)) announce(`还剩${left}秒`)
  })
}
