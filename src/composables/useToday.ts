import { onScopeDispose, ref } from 'vue'
import { onShow } from '@/navigation'
import { formatDate } from '@/utils/format'

/** "2026-05-01", also on a page that is left open over night. */
export function useToday() {
  const today = ref(formatDate())
  let night: ReturnType<typeof setTimeout> | undefined
  function renew(): void {
    today.value = formatDate()
    clearTimeout(night)
    night = setTimeout(renew, new Date().setHours(24, 0, 0, 0) - Date.now())
  }
  renew()
  // Nothing is counted while the phone sleeps.
  onShow(renew)
  onScopeDispose(() => clearTimeout(night))
  return today
}
