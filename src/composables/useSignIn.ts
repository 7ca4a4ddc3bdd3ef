import { onUnload, redirectTo, usePage } from '@/navigation'
import { useUserStore } from '@/store/user.store'

/**
 * For a page on which the sign-in begins. Whoever comes there begins anew; whoever leaves it, also while a call is under
 * way, is a guest, unless they go on with `chooseRole`. A link ends no session, and throws away nothing that was typed.
 */
export function useSignIn() {
  const user = useUserStore()
  const isLinked = !!usePage()?.isOpenedByLink
  let goesOn = false
  if (!isLinked || !user.token) beginAnew()
  onUnload(() => {
    if (!goesOn && !user.token) beginAnew()
  })

  function beginAnew(): void {
    if (isLinked) user.tokenError()
    else user.clearToken()
  }

  function chooseRole(): Promise<void> {
    goesOn = true
    return redirectTo('/pages-my/changeRole/index')
  }

  return { chooseRole }
}
