// Opens the right page after a sign-in.
import { getStorage, setStorage } from '@/device/storage'
import { isPageRoute, isTabRoute, navigateBack, reLaunch, pageStack, switchTab, topPage } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'
import type { StackedPage } from '@/navigation/stackedPage'
import { HOME_ROUTE } from '@/navigation/pageConfig'
import { useGlobalStore } from '@/store/global.store'
import type { ScannedLinkQuery } from '@/store/global.store'
import { useUserStore } from '@/store/user.store'
import { parseJson } from '@/utils/parseJson'
import { sameId } from '@/utils/sameId'

const isFlagSet = (key: string) => String(getStorage(key)) === '1'

/** Some pages store a flag before they open the sign-in. For each flag's storage key, the route to return to after the sign-in. */
const returnRoutes = { financeBaffle: '/pages-finance/baffleface', farmingOrder: '/pages-order-farm/order-home/index' }

/** The page that last asked for a sign-in, and the route and query with which it is opened again. */
let returnPage: { page: unknown; route: PageRoute; query: PageQuery } | undefined

/** Remembers that the top page asked for a sign-in, so that `finishSignIn` opens that page again. */
export function rememberReturnPage(route: PageRoute, query: PageQuery): void {
  returnPage = { page: topPage(), route, query }
}

/**
 * Returns to the page that asked for the sign-in. `page` is the page on which the user chose the identity, and may already be closed.
 */
export async function finishSignIn(customerId: string, page: StackedPage | undefined = topPage()): Promise<void> {
  const user = useUserStore()
  const isCurrentPage = page === topPage()
  const previousPage = pageStack.at(isCurrentPage ? -2 : -1)
  const requestingPage = returnPage
  const isOtherAccount = !!user.openPagesOwner && !sameId(user.openPagesOwner, customerId)
  returnPage = undefined
  user.openPagesOwner = ''
  // The user may have cancelled the requested sign-in and started another one from a different page. Then don't return to the first page.
  if (requestingPage && requestingPage.page === previousPage)
    return redirectAfterLogin(undefined, requestingPage.route, JSON.stringify(requestingPage.query))
  if (['activityLogin', ...Object.keys(returnRoutes)].some(isFlagSet)) return routeAfterLogin()
  // Pages of another account must not stay open. Tab pages don't belong to an account.
  if (isOtherAccount && !isTabRoute(previousPage?.route ?? HOME_ROUTE)) await switchTab(HOME_ROUTE)
  else if (isCurrentPage) await navigateBack()
}

/** Opens a page, or the home tab if the page doesn't exist. Some routes in this file have no page yet. */
const openPageOrHome = (route: string, query?: PageQuery) => (isPageRoute(route) ? reLaunch(route, query) : switchTab(HOME_ROUTE))

async function handleScannedCode(scanEntry: ScannedLinkQuery | null, route: PageRoute): Promise<void> {
  const hasScannedCode = scanEntry?.consultantId || scanEntry?.scanCode
  if (hasScannedCode) await (await import('./scanEntry')).handleScanEntry(scanEntry, route)
}

/** Returns to the page from which the user went to sign in, or opens the home tab. `mallFlag` 1: the user came from the mall. */
export async function routeAfterLogin(mallFlag?: number | string, scanEntry = useGlobalStore().scanInfo): Promise<void> {
  await handleScannedCode(scanEntry, HOME_ROUTE)
  if (isFlagSet('activityLogin')) {
    await openPageOrHome('/pages/activity/index')
  } else if (String(mallFlag) === '1') {
    await openPageOrHome('/pages-shop/index')
  } else {
    const [key, route] = Object.entries(returnRoutes).find(([key]) => isFlagSet(key)) ?? []
    if (key) setStorage(key, 0)
    await openPageOrHome(route ?? HOME_ROUTE)
  }
}

/** Opens a page with its previous query, given as JSON text. If that isn't possible, opens the home tab. */
export async function redirectAfterLogin(scanEntry = useGlobalStore().scanInfo, returnUrl = '', returnQueryText = ''): Promise<void> {
  const query = parseJson<PageQuery | null>(returnQueryText || '{}', null)
  const canReturn = isPageRoute(returnUrl) && query
  await handleScannedCode(scanEntry, isPageRoute(returnUrl) ? returnUrl : HOME_ROUTE)
  await (canReturn ? openPageOrHome(returnUrl, query) : reLaunch(HOME_ROUTE))
}

/** Handles a link from the freight platform. `kind` 1 opens a waybill. The platform sends no such links yet. */
export async function openWaybillEntry(kind: number | string, waybillNo: string): Promise<void> {
  await (String(kind) === '1' ? reLaunch('/pages-g7/index', { waybillNo }) : switchTab(HOME_ROUTE))
}
