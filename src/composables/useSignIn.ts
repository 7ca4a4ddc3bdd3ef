import { onUnload, redirectTo, usePage } from '@/navigation'
import { useUserStore } from '@/store/user.store'

/**
 * For pages on which a sign-in begins. Opening the page ends the session and any incomplete sign-in. So does leaving it, unless the sign-in
 * continues with `chooseRole`. If the page was opened by a link, an existing session stays.
 */
export function useSignIn() {
  const user = useUserStore()
  let continuesSignIn = false
  if (!usePage()?.isOpenedByLink || !user.token) user.tokenError()
  onUnload(() => {
    if (!continuesSignIn && !user.token) user.leaveSignIn()
  })

  function chooseRole(): Promise<void> {
    continuesSignIn = true
    return redirectTo('/pages-my/changeRole/index')
  }

  return { chooseRole }
}
