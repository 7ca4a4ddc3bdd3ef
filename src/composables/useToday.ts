import { onScopeDispose, ref } from 'vue'
import { onShow } from '@/navigation'
import { formatDate } from '@/utils/format'

/** Today's date, such as "2026-05-01". Changes at midnight while the page is open. */
export function useToday() {
  const today = ref(formatDate())
  let midnightTimer: ReturnType<typeof setTimeout> | undefined
  function update(): void {
    today.value = formatDate()
    clearTimeout(midnightTimer)
    midnightTimer = setTimeout(update, new Date().setHours(24, 0, 0, 0) - Date.now())
  }
  update()
  // Timers don't run while the phone sleeps.
  onShow(update)
  onScopeDispose(() => clearTimeout(midnightTimer))
  return today
}
