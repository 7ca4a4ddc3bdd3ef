// Checks access to pages and actions that need a signed-in or verified user.
import { threeFactorVerify } from '@/api/user'
import { navigateBack, navigateTo, redirectTo, topPage, usePage } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { confirm, withSpinner } from '@/utils/feedback'
import { promptSignIn } from '@/utils/promptSignIn'
import { failureText, showFailure } from '@/utils/showFailure'
import { rememberReturnPage } from './afterSignIn'

export type AccessChecks = [needsSignIn: boolean, needsVerification?: boolean]

async function isVerified(): Promise<boolean> {
  const user = useUserStore()
  return user.isRealName || withSpinner(() => user.isVerified())
}

async function promptRealName(): Promise<boolean> {
  const agreed = await confirm({ content: '请先完成实名认证再操作', confirmText: '去认证' })
  if (agreed) await navigateTo('/platforms/app-plus/realName/index')
  return agreed
}

/**
 * Returns true if the user has access. Otherwise a dialog offers to sign in or to verify. If a page passes its own route and query, it is
 * opened again afterwards (see `usePageAccess`).
 *
 * If `prompt` is false, no dialog appears. Then the function throws if the user's record can't be loaded, because the user may have access.
 */
export async function globalVerify(
  checks: AccessChecks = [true, true],
  returnUrl?: PageRoute,
  returnQuery: PageQuery = {},
  prompt = true,
): Promise<boolean> {
  const [needsSignIn, needsVerification] = checks
  const page = topPage()
  /** Closes the page that asked for the check, because it can't show anything without access. */
  const closePage = () => (page?.route === returnUrl && page === topPage() ? navigateBack() : undefined)
  try {
    const canSkipSignIn = !needsSignIn || !!useUserStore().token
    if (canSkipSignIn && (!needsVerification || (await isVerified()))) return true
    if (!prompt) return false
    const agreed = await (canSkipSignIn
      ? promptRealName()
      : promptSignIn(undefined, () => returnUrl && rememberReturnPage(returnUrl, returnQuery)))
    if (!agreed) closePage()
    else if (returnUrl && returnUrl === page?.route) {
      // `finishSignIn` reopens the page after a sign-in. This listener is for users who cancel it, or who return from the identity check.
      const removeListener = page.on('show', async () => {
        removeListener()
        const hasAccess = await globalVerify(checks, undefined, {}, false).catch(showFailure)
        if (hasAccess) await redirectTo(returnUrl, returnQuery)
        else closePage()
      })
    }
  } catch (error) {
    if (!prompt) {
      // The request fails too if the session has expired. The user has no access then.
      if (!useUserStore().token) return false
      throw error
    }
    showFailure(error)
    closePage()
  }
  return false
}

/**
 * Returns a function that checks whether the user may see the current page. If not, it offers to sign in, and opens the page again
 * afterwards. Call `usePageAccess` in the page's setup:
 *   const requireSignIn = usePageAccess()
 *   if (await requireSignIn()) await load()
 */
export function usePageAccess(checks: AccessChecks = [true, false]): () => Promise<boolean> {
  const page = usePage()
  return () => globalVerify(checks, page?.route as PageRoute | undefined, page?.query)
}

/**
 * Checks whether name, identity-card number and phone belong to the same person. Missing fields are taken from the user's record. No page
 * uses this yet.
 */
export async function threeInfoVerify(fields: { idCardNum?: string; realName?: string; mobile?: string } = {}): Promise<true | undefined> {
  const user = useUserStore()
  const { idCardNum = '', realName = '', mobile = '' } = { ...(await user.awaitUserInfo()), ...fields }
  const reply = await threeFactorVerify({ idCardNum, realName, mobile })
  if (reply.data) return true
  confirm({ title: '提示', content: failureText(reply) }).then((agreed) => {
    if (agreed) navigateTo(user.hasCrop ? '/platforms/app-plus/crop/personal' : '/pages-my/personal')
  })
}
