import { onUnload, redirectTo, usePage } from '@/navigation'
import { useUserStore } from '@/store/user.store'

/**
 * For pages on which a sign-in begins. Opening the page resets the session and any incomplete sign-in. So does leaving it, unless the sign-in
 * continues with `chooseRole`. If the page was opened by a link, an existing session and the user's stored input stay.
 */
export function useSignIn() {
  const user = useUserStore()
  const isLinked = !!usePage()?.isOpenedByLink
  let continuesSignIn = false
  if (!isLinked || !user.token) resetSignIn()
  onUnload(() => {
    if (!continuesSignIn && !user.token) resetSignIn()
  })

  function resetSignIn(): void {
    if (isLinked) user.tokenError()
    else user.clearToken()
  }

  function chooseRole(): Promise<void> {
    continuesSignIn = true
    return redirectTo('/pages-my/changeRole/index')
  }

  return { chooseRole }
}
