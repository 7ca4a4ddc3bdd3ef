// Updates the page stack when the user goes back or forward in the browser, or types an address. Every page of the stack has its own
// entry in the browser's history, so the back button of the browser or phone closes the page.
import { ref } from 'vue'
import { addExitEntry, forgetHistory, goForward, leaveApp, onBrowserNavigation } from './history'
import type { HistoryEntry } from './history'
import { closeOverlay, hasOverlay, onOverlayOpen } from './overlays'
import { HOME_ROUTE, getPageOptions, isTabRoute } from './pageConfig'
import { belongsToPreviousAccount } from './pageKeys'
import { storedValues, valuesFromLink, withoutTriggerParams } from './pageValues'
import { getPage, pagesInHistory, pageStack, restartStack, showPage, topPage } from './stack'

/** Counts how often the user navigated with the browser's or the phone's buttons, not within the app. */
export const browserNavigationCount = ref(0)

/** Opens the first page. From then on, updates the stack when the user goes back or forward in the browser, or types an address. */
export const startNavigation = (): void =>
  onBrowserNavigation((entry, distance) => {
    const isTopPage = !!entry && entry.pageKey === topPage()?.key
    if (!isTopPage || entry.isExitEntry) {
      // Going back closes an open dialog or sheet first. The browser has already gone back, so it has to go forward again.
      if (distance === -1 && hasOverlay()) {
        goForward()
        return void closeOverlay()
      }
      if (entry?.isExitEntry && pageStack.length === 1) return leaveApp()
    }
    if (isTopPage) return
    // The page may have its own handler: it asks the user before it closes, or opens another page.
    const backHandler = topPage()?.backHandler
    if (distance === -1 && backHandler) {
      goForward()
      return void backHandler()
    }
    browserNavigationCount.value += 1
    const index = pageStack.findIndex((page) => page.key === entry?.pageKey)
    if (index >= 0) showPage(pageStack[index], pageStack.slice(0, index), 'out')
    else openAddress(entry, distance > 0)
  })

/** Opens the page of the browser's current address. */
function openAddress(entry: HistoryEntry | null, isForward: boolean): void {
  const [path, search] = location.hash.replace(/^#?\/?/, '/').split(/\?(.*)/s)
  const route = path === '/' ? HOME_ROUTE : path
  const { internalOnly, survivesReload, fallbackRoute = HOME_ROUTE } = getPageOptions(route)
  const isReload = !pageStack.length && !!entry && !entry.isOpenedByLink
  const isOfPreviousAccount = belongsToPreviousAccount(entry?.pageKey)
  const isBlocked = (internalOnly && !(survivesReload && isReload)) || isOfPreviousAccount
  // An address without a history entry comes from a link. With an entry, the page was open before, for instance before a reload.
  const isOpenedByLink = !entry || entry.isOpenedByLink
  const linkValues = valuesFromLink(route, Object.fromEntries(new URLSearchParams(search)))
  const values = withoutTriggerParams(route, { ...linkValues, ...storedValues(entry?.pageKey) })
  const page = isBlocked
    ? getPage(isOfPreviousAccount ? HOME_ROUTE : fallbackRoute, {}, isOpenedByLink)
    : getPage(route, values, isOpenedByLink)
  if (entry && isForward && !isBlocked && !isTabRoute(route)) return showPage(page, [...pageStack], 'none')
  forgetHistory()
  restartStack(page)
}

onOverlayOpen(() => {
  if (pagesInHistory().length === 1) addExitEntry(pageStack[0])
})
