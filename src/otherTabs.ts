// Two tabs of one browser share the stored session: whoever signs out or in does so in both.
import { getStorage } from '@/device/storage'
import { forgetClosedPages } from '@/navigation'
import { HOME } from '@/navigation/pageConfig'
import { useUserStore } from '@/store/user.store'

/** Starts anew at home: of one account nothing stays in the tab of the next, whatever is open there. */
function follow(): void {
  if (getStorage('token') === useUserStore().token) return
  forgetClosedPages()
  history.replaceState(null, '', `#${HOME}`)
  location.reload()
}

export function watchOtherTabs(): void {
  let settled: ReturnType<typeof setTimeout> | undefined
  window.addEventListener('storage', ({ key }) => {
    if (key && key !== 'token') return
    // A change of the account empties the storage first.
    clearTimeout(settled)
    settled = setTimeout(follow, 300)
  })
  // A browser may have put the tab to sleep meanwhile.
  document.addEventListener('visibilitychange', () => document.hidden || follow())
}
