// Where a completed sign-in leads.
import { getStorage, setStorage } from '@/device/storage'
import { isPageRoute, isTabRoute, navigateBack, reLaunch, stack, switchTab, topPage } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'
import type { StackedPage } from '@/navigation/stack'
import { HOME_ROUTE } from '@/navigation/pageConfig'
import { useGlobalStore } from '@/store/global.store'
import type { ScanEntry } from '@/store/global.store'
import { useUserStore } from '@/store/user.store'
import { parseJson } from '@/utils/parseJson'
import { sameId } from '@/utils/sameId'

const isSet = (key: string) => String(getStorage(key)) === '1'

/** Pages that sent the user to sign in, by the stored key that says so. */
const askedOnce = { financeBaffle: '/pages-finance/baffleface', farmingOrder: '/pages-order-farm/order-home/index' }

/** The page that asked for the sign-in, and what it is opened with again. */
let asking: { page: unknown; route: PageRoute; query: PageQuery } | undefined

/** Remembers the page on top: once somebody is signed in it opens anew. */
export function rememberReturnPage(route: PageRoute, query: PageQuery): void {
  asking = { page: topPage(), route, query }
}

/** The identity has been chosen on a page, which may have been left meanwhile: on to where the sign-in was asked for. */
export async function finishSignIn(customerId: string, page: StackedPage | undefined = topPage()): Promise<void> {
  const user = useUserStore()
  const isOnTop = page === topPage()
  const below = stack.at(isOnTop ? -2 : -1)
  const asked = asking
  const strange = !!user.openPagesOwner && !sameId(user.openPagesOwner, customerId)
  asking = undefined
  user.openPagesOwner = ''
  // Who gave up on that sign-in and begins another from elsewhere doesn't want to go there any more.
  if (asked && asked.page === below) return redirectAfterLogin(undefined, asked.route, JSON.stringify(asked.query))
  if (['activityLogin', ...Object.keys(askedOnce)].some(isSet)) return routeAfterLogin()
  // An open page shows whose it is. Tabs are everybody's.
  if (strange && !isTabRoute(below?.route ?? HOME_ROUTE)) await switchTab(HOME_ROUTE)
  else if (isOnTop) await navigateBack()
}

/** Some of the pages that the backend's flags name aren't there yet. */
const openOrHome = (route: string, query?: PageQuery) => (isPageRoute(route) ? reLaunch(route, query) : switchTab(HOME_ROUTE))

async function handleScanned(scanEntry: ScanEntry | null, route: PageRoute): Promise<void> {
  const isScanned = scanEntry?.consultantId || scanEntry?.scanCode
  if (isScanned) await (await import('./scanEntry')).handleScanEntry(scanEntry, route)
}

/** `mallFlag` 1: the sign-in began in the mall. */
export async function routeAfterLogin(mallFlag?: number | string, scanEntry = useGlobalStore().scanInfo): Promise<void> {
  await handleScanned(scanEntry, HOME_ROUTE)
  if (isSet('activityLogin')) {
    await openOrHome('/pages/activity/index')
  } else if (String(mallFlag) === '1') {
    await openOrHome('/pages-shop/index')
  } else {
    const [key, route] = Object.entries(askedOnce).find(([key]) => isSet(key)) ?? []
    if (key) setStorage(key, 0)
    await openOrHome(route ?? HOME_ROUTE)
  }
}

/** Opens a page with the query that it had, given as JSON text; anything that can't be opened leads to the home tab. */
export async function redirectAfterLogin(scanEntry = useGlobalStore().scanInfo, returnUrl = '', returnQueryText = ''): Promise<void> {
  const query = parseJson<PageQuery | null>(returnQueryText || '{}', null)
  const known = isPageRoute(returnUrl) && query
  await handleScanned(scanEntry, isPageRoute(returnUrl) ? returnUrl : HOME_ROUTE)
  await (known ? openOrHome(returnUrl, query) : reLaunch(HOME_ROUTE))
}

/** Kind 1 opens the freight platform's page of a waybill. For its links; none leads into the app yet. */
export async function openWaybillEntry(kind: number | string, waybillNo: string): Promise<void> {
  await (String(kind) === '1' ? reLaunch('/pages-g7/index', { waybillNo }) : switchTab(HOME_ROUTE))
}
