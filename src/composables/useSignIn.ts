import { onUnload, redirectTo } from '@/navigation'
import { useUserStore } from '@/store/user.store'

/**
 * For a page on which the sign-in begins. Whoever comes there begins anew; whoever leaves it, also while a call is under
 * way, is a guest, unless they go on with `chooseRole`.
 */
export function useSignIn() {
  const user = useUserStore()
  let goesOn = false
  user.leavePages()
  user.clearToken()
  onUnload(() => {
    if (!goesOn && !user.token) user.clearToken()
  })

  function chooseRole(): Promise<void> {
    goesOn = true
    return redirectTo('/pages-my/changeRole/index')
  }

  return { chooseRole }
}
