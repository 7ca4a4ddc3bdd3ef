// The page stack. A new page opens on top of the previous one, which keeps its state, scroll position and typed text until the user
// returns to it.
import { nextTick, shallowReactive } from 'vue'
import { prefersReducedMotion } from '@/utils/prefersReducedMotion'
import { syncHistory } from './history'
import { HOME_ROUTE, getPageOptions, isTabRoute } from './pageConfig'
import type { PageRoute, TabRoute } from './pageConfig'
import { encodeQuery, storeValues, withoutTriggerParams } from './pageValues'
import type { PageQuery, PageValues } from './pageValues'
import { StackedPage } from './stackedPage'

/** All pages in the document, in the order of opening: the stack, hidden tab pages, and pages that slide out. */
export const pages = shallowReactive<StackedPage[]>([])
/** The open pages. The last one is on the screen, and the user can go back through the others. */
export const pageStack = shallowReactive<StackedPage[]>([])

export const topPage = (): StackedPage | undefined => pageStack.at(-1)

/** Returns what the previous page exposes with `defineExpose`, or undefined if there is no previous page. */
export function previousPage<T extends object>(): Partial<T> | undefined {
  return (pageStack.at(-2)?.instance ?? undefined) as Partial<T> | undefined
}

// ---- pages on the screen ----

/** In milliseconds. */
const SLIDE_DURATION = 240

function removePage(page: StackedPage): void {
  const index = pages.indexOf(page)
  if (index >= 0) pages.splice(index, 1)
  page.instance = null
}

function closePage(page: StackedPage, shouldSlide = false): void {
  page.deactivate('leaving')
  page.emit('unload')
  if (shouldSlide && !prefersReducedMotion()) setTimeout(removePage, SLIDE_DURATION, page)
  else removePage(page)
}

/** An extra history entry below a page that `reLaunch` opened, so that the browser's back button leads to the home tab. */
const homeEntry = { key: 'home', route: HOME_ROUTE, query: {}, isOpenedByLink: false }
let hasHomeEntry = false
export const pagesInHistory = () => (hasHomeEntry && !isTabRoute(pageStack[0].route) ? [homeEntry, ...pageStack] : pageStack)

/** Makes `next` the top page, above the pages to keep. All other pages of the stack are closed. */
export function showPage(next: StackedPage, pagesToKeep: StackedPage[], slide: 'in' | 'out' | 'none'): void {
  const previousTop = topPage()
  const closedPages = pageStack.filter((page) => page !== next && !pagesToKeep.includes(page))
  pageStack.splice(0, pageStack.length, ...pagesToKeep, next)
  // Signing in clears the stored values of all pages, so store them again when the user returns to a page.
  storeValues(next.key, next.route, next.query)
  for (const page of closedPages) {
    // A tab page is only hidden until the user chooses its tab again.
    if (isTabRoute(page.route) && isTabRoute(next.route)) page.deactivate()
    else closePage(page, slide === 'out' && page === previousTop)
  }
  if (previousTop && previousTop !== next && !closedPages.includes(previousTop)) {
    const isSliding = slide === 'in' && !prefersReducedMotion()
    previousTop.deactivate(isSliding ? 'under' : 'hidden')
    if (isSliding) setTimeout(() => previousTop.phase.value === 'under' && previousTop.deactivate(), SLIDE_DURATION)
  }
  next.slidesIn.value = slide === 'in' && !prefersReducedMotion()
  syncHistory(pagesInHistory())
  if (previousTop !== next) next.activate()
}

/** Replaces the whole stack by the page of an address. */
export function restartStack(page: StackedPage): void {
  hasHomeEntry = false
  showPage(page, [], 'none')
}

/** If the top page is following a link, the pages that it opens count as opened by the link too. */
function createPage(route: string, query: PageValues, isOpenedByLink = topPage()?.isFollowingLink): StackedPage {
  const page = new StackedPage(route, query, isOpenedByLink)
  pages.push(page)
  return page
}

/** Returns the tab page if it is already open, otherwise a new page. */
export function getPage(route: string, query: PageValues = {}, isOpenedByLink?: boolean): StackedPage {
  const tab = isTabRoute(route) ? pages.find((page) => page.route === route && page.phase.value !== 'leaving') : undefined
  return tab ?? createPage(route, query, isOpenedByLink)
}

// ---- navigation in the app ----

function handleTap(): void {
  const page = topPage()
  if (page) page.isFollowingLink = false
}
for (const tap of ['click', 'keydown']) document.addEventListener(tap, handleTap, true)

/** Returns the query that a new page may get, or undefined if a link tries to open an `internalOnly` page. */
function getAllowedQuery(route: PageRoute, query: PageQuery): PageValues | undefined {
  const values = encodeQuery(query)
  if (!topPage()?.isFollowingLink) return values
  return getPageOptions(route).internalOnly ? undefined : withoutTriggerParams(route, values)
}

/** Opens a page on top of the current one. A tab page is opened without `query`. */
export async function navigateTo(route: PageRoute, query: PageQuery = {}): Promise<void> {
  if (isTabRoute(route)) return switchTab(route)
  const values = getAllowedQuery(route, query)
  if (!values) return
  showPage(getPage(route, values), [...pageStack], 'in')
}

/** Replaces the top page, or several pages, by a new one. */
export async function redirectTo(route: PageRoute, query: PageQuery = {}, replacedPageCount = 1): Promise<void> {
  if (isTabRoute(route)) return switchTab(route)
  const values = getAllowedQuery(route, query)
  if (!values) return
  showPage(getPage(route, values), pageStack.slice(0, -replacedPageCount), 'none')
}

/** Closes all pages, including the tab pages, and opens a new one. */
export async function reLaunch(route: PageRoute, query: PageQuery = {}): Promise<void> {
  const values = getAllowedQuery(route, query)
  if (!values) return
  const previousPages = [...pages]
  hasHomeEntry = true
  showPage(createPage(route, values), [], 'none')
  for (const page of previousPages) if (pages.includes(page) && page.phase.value !== 'leaving') closePage(page)
}

/** Shows a tab page and closes all pages that aren't tabs. The other tab pages keep their state. */
export async function switchTab(route: TabRoute): Promise<void> {
  showPage(getPage(route), [], pageStack.length > 1 ? 'out' : 'none')
}

/** Goes back by `delta` pages. If there is no previous page, opens the home tab. */
export async function navigateBack(delta = 1): Promise<void> {
  if (pageStack.length === 1) return isTabRoute(pageStack[0].route) ? undefined : switchTab(HOME_ROUTE)
  const index = Math.max(0, pageStack.length - 1 - delta)
  showPage(pageStack[index], pageStack.slice(0, index), 'out')
}

// Tell the top page when the app goes to the background or comes to the foreground.
document.addEventListener('visibilitychange', () => {
  nextTick(() => topPage()?.emit(document.hidden ? 'hide' : 'show'))
})
// When the phone is online again, retry what has failed.
window.addEventListener('online', () => {
  for (const page of pages) page.retryLoad()
  if (!document.hidden) topPage()?.emit('show')
})
