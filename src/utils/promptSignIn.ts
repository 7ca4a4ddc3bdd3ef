import { navigateTo, redirectTo, topPage } from '@/navigation'
import { confirm } from './feedback'

const SIGN_IN_ROUTE = '/platforms/app-plus/login'
const ROLES_ROUTE = '/pages-my/changeRole/index'

/** The open dialog. Several requests can fail at the same time because the user isn't signed in; they share this dialog. */
let openPrompt: Promise<boolean> | undefined

/** Asks the user to sign in and opens the sign-in page on top of the current page. Returns false if the user declines. */
export async function promptSignIn(content = '您还没有登录，请先登录', beforeLeaving?: () => void): Promise<boolean> {
  openPrompt ??= confirm({ content, confirmText: '去登录', staysOnNewPage: true }).finally(() => (openPrompt = undefined))
  const hasAgreed = await openPrompt
  const route = topPage()?.route
  if (hasAgreed && route !== SIGN_IN_ROUTE) {
    beforeLeaving?.()
    // The sign-in itself ends with the page where the user selects a role, so that page is replaced.
    await (route === ROLES_ROUTE ? redirectTo : navigateTo)(SIGN_IN_ROUTE)
  }
  return hasAgreed
}
