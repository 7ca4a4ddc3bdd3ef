import { navigateTo, redirectTo, topPage } from '@/navigation'
import { confirm } from './feedback'

const LOGIN = '/platforms/app-plus/login'
const ROLES = '/pages-my/changeRole/index'

/** Several calls find out at the same time that nobody is signed in; the user is asked once. */
let question: Promise<boolean> | undefined

/** The page on top waits below the sign-in. False when the user doesn't want to. */
export async function promptSignIn(content = '您还没有登录，请先登录', beforeLeaving?: () => void): Promise<boolean> {
  question ??= confirm({ content, confirmText: '去登录', isAppWide: true }).finally(() => (question = undefined))
  const agreed = await question
  const route = topPage()?.route
  if (agreed && route !== LOGIN) {
    beforeLeaving?.()
    // The sign-in ends with a choice of the role itself.
    await (route === ROLES ? redirectTo : navigateTo)(LOGIN)
  }
  return agreed
}
