// All tabs of a browser share the stored session, so signing in or out in one tab affects the others.
import type { AuthorizedInfo } from '@/api/user'
import { getStorage } from '@/device/storage'
import { forgetClosedPages } from '@/navigation'
import { HOME_ROUTE } from '@/navigation/pageConfig'
import { useUserStore } from '@/store/user.store'

/** Whether the same account has signed in again in the other tab. Then this tab keeps its pages and typed texts. */
function isSameAccountInOtherTab(user: ReturnType<typeof useUserStore>): boolean {
  const { phone } = getStorage<Partial<AuthorizedInfo>>('authorizedInfo')
  return (
    !!phone &&
    phone === user.authorizedInfo.phone &&
    Number(getStorage('externalUserTypeCode')) === user.externalUserTypeCode &&
    getStorage('actingAs') === user.actingAs
  )
}

/** Adopts the session of the other tab. If it belongs to another account, reloads the app, so that nothing of the previous one stays. */
function adoptSession(): void {
  const user = useUserStore()
  const token = getStorage<string>('token')
  if (token === user.token) return
  if (isSameAccountInOtherTab(user)) {
    // Without a token the session has expired. The next request that needs one will show that.
    if (token) Object.assign(user, { token, authorizedInfo: getStorage('authorizedInfo') })
    return
  }
  forgetClosedPages()
  history.replaceState(null, '', `#${HOME_ROUTE}`)
  location.reload()
}

export function syncSessionWithOtherTabs(): void {
  let timeout: ReturnType<typeof setTimeout> | undefined
  window.addEventListener('storage', ({ key }) => {
    if (key && key !== 'token') return
    // Signing in to another account first empties the storage, so wait for the last change.
    clearTimeout(timeout)
    timeout = setTimeout(adoptSession, 300)
  })
  // The session may have changed while this tab was loading.
  adoptSession()
  // A background tab may have been suspended and missed the event.
  document.addEventListener('visibilitychange', () => document.hidden || adoptSession())
}
