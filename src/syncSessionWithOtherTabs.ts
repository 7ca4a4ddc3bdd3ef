// Two tabs of one browser share the stored session: whoever signs out or in does so in both.
import type { AuthorizedInfo } from '@/api/user'
import { getStorage } from '@/device/storage'
import { forgetClosedPages } from '@/navigation'
import { HOME_ROUTE } from '@/navigation/pageConfig'
import { useUserStore } from '@/store/user.store'

const PERSON = 1

/** The same person, signed in anew in the other tab: what is open and typed here stays theirs. Of enterprises nobody knows which. */
function isSamePerson(user: ReturnType<typeof useUserStore>): boolean {
  const { phone } = getStorage<Partial<AuthorizedInfo>>('authorizedInfo')
  const types = [user.externalUserTypeCode, Number(getStorage('externalUserTypeCode'))]
  return !!phone && phone === user.authorizedInfo.phone && types.every((type) => type === PERSON)
}

/** Starts anew at home: of one account nothing stays in the tab of the next, whatever is open there. */
function follow(): void {
  const user = useUserStore()
  const token = getStorage<string>('token')
  if (token === user.token) return
  if (isSamePerson(user)) {
    // A session that has only run out is told by the next call that needs it.
    if (token) user.token = token
    return
  }
  forgetClosedPages()
  history.replaceState(null, '', `#${HOME_ROUTE}`)
  location.reload()
}

export function syncSessionWithOtherTabs(): void {
  let settled: ReturnType<typeof setTimeout> | undefined
  window.addEventListener('storage', ({ key }) => {
    if (key && key !== 'token') return
    // A change of the account empties the storage first.
    clearTimeout(settled)
    settled = setTimeout(follow, 300)
  })
  // The session may have changed while this tab was loading.
  follow()
  // A browser may have put the tab to sleep meanwhile.
  document.addEventListener('visibilitychange', () => document.hidden || follow())
}
