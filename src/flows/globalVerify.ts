// The gate before pages and actions that need a signed-in or a verified user.
import { threeFactorVerify } from '@/api/user'
import { navigateBack, navigateTo, redirectTo, topPage, usePage } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { confirm, withSpinner } from '@/utils/feedback'
import { promptSignIn } from '@/utils/promptSignIn'
import { failureText, showFailure } from '@/utils/showFailure'
import { rememberReturnPage } from './afterSignIn'

/** What is asked for: a session, and a passed identity check. */
export type AccessChecks = [signedIn: boolean, verified?: boolean]

async function isVerified(): Promise<boolean> {
  const user = useUserStore()
  return user.isRealName || withSpinner(() => user.isVerified())
}

async function leadToRealName(): Promise<boolean> {
  const agreed = await confirm({ content: '请先完成实名认证再操作', confirmText: '去认证' })
  if (agreed) await navigateTo('/platforms/app-plus/realName/index')
  return agreed
}

/**
 * True when the user passes. Otherwise the user is told what is missing and may go there at once; with `prompt` false
 * nothing is shown. With the route and query of the page that asks, it opens anew after the sign-in (`usePageAccess`).
 */
export async function globalVerify(
  checks: AccessChecks = [true, true],
  returnUrl?: PageRoute,
  returnQuery: PageQuery = {},
  prompt = true,
): Promise<boolean> {
  const [signedIn, verified] = checks
  const asking = topPage()
  /** A page that was just opened has nothing to show yet. */
  const leave = () => (asking?.route === returnUrl && asking === topPage() ? navigateBack() : undefined)
  try {
    const known = !signedIn || !!useUserStore().token
    if (known && (!verified || (await isVerified()))) return true
    if (!prompt) return false
    const agreed = await (known ? leadToRealName() : promptSignIn(undefined, () => returnUrl && rememberReturnPage(returnUrl, returnQuery)))
    if (!agreed) leave()
    else if (returnUrl && returnUrl === asking?.route) {
      // Who signs in is led back by the sign-in itself. Who gives up on it, or comes back verified, ends here.
      const stop = asking.on('show', async () => {
        stop()
        if (await globalVerify(checks, undefined, {}, false)) await redirectTo(returnUrl, returnQuery)
        else leave()
      })
    }
  } catch (error) {
    if (!prompt) return false
    showFailure(error)
    leave()
  }
  return false
}

/**
 * The gate of a page that asks as it opens, made while it is set up. After the sign-in the page opens anew:
 *   const mayOpen = usePageGate()
 *   if (await mayOpen()) await load()
 */
export function usePageAccess(checks: AccessChecks = [true, false]): () => Promise<boolean> {
  const page = usePage()
  return () => globalVerify(checks, page?.route as PageRoute | undefined, page?.query)
}

/** True when name, number and phone belong together; what isn't given comes from the user's record. No page asks yet. */
export async function threeInfoVerify(fields: { idCardNum?: string; realName?: string; mobile?: string } = {}): Promise<true | undefined> {
  const user = useUserStore()
  const { idCardNum = '', realName = '', mobile = '' } = { ...(await user.awaitUserInfo()), ...fields }
  const reply = await threeFactorVerify({ idCardNum, realName, mobile })
  if (reply.data) return true
  confirm({ title: '提示', content: failureText(reply) }).then((agreed) => {
    if (agreed) navigateTo(user.hasCrop ? '/platforms/app-plus/crop/personal' : '/pages-my/personal')
  })
}
