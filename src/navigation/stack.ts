// The page stack. A new page opens on top of the previous one, which keeps its state, scroll position and typed text until the user
// returns to it. Every page of the stack has its own entry in the browser's history, so the back button of the browser or phone
// closes the page.
import { computed, markRaw, nextTick, ref, shallowReactive, shallowRef } from 'vue'
import type { Component, ComponentPublicInstance } from 'vue'
import { prefersReducedMotion } from '@/utils/prefersReducedMotion'
import { retryOnReconnect } from '@/utils/retryOnReconnect'
import { APP_NAME, HOME_ROUTE, isPageRoute, isTabRoute, getPageOptions } from './pageConfig'
import type { PageRoute, TabRoute } from './pageConfig'
import { loadPage } from './loadPage'
import { closeOverlay, hasOverlay, onOverlayOpen } from './overlays'
import { clearStoredValues, storeValues, storedValues, valuesFromLink, withoutTriggerParams } from './pageValues'
import type { PageValues } from './pageValues'
import { onBrowserNavigation, syncHistory, leaveApp, forgetHistory, addExitEntry, goForward } from './history'
import type { HistoryEntry } from './history'

export type QueryValue = string | number | boolean | object | null | undefined
export type PageQuery = Record<string, QueryValue>

export type PageEvent = 'show' | 'hide' | 'unload' | 'pullDown' | 'reachBottom' | 'search'
export type PageListener = (value?: string) => unknown

/** The state of a page on the screen: on top, visible under a page that slides in or out, hidden, or sliding out. */
export type PagePhase = 'top' | 'under' | 'hidden' | 'leaving'

/** In milliseconds. */
const LOAD_TIMEOUT = 15_000

let pageCount = 0
/** Part of every page's key. It differs each time the app starts, so that keys from an earlier start don't match. */
const runId = Date.now().toString(36)

/**
 * True from the opening of a link until the user's next tap. Pages that open in that time, even by a redirect of the linked page, get
 * no `triggerParams`, and `internalOnly` pages don't open.
 */
let isFollowingLink = false
function handleTap(): void {
  isFollowingLink = false
  const page = topPage()
  if (page) page.wasTapped = true
}
for (const tap of ['click', 'keydown']) document.addEventListener(tap, handleTap, true)

const isServerReachable = () =>
  fetch(location.pathname, { cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

export class StackedPage {
  readonly key = `${runId}-${++pageCount}`
  readonly style
  readonly title
  /** The page's title. A page without a title has a name in the route table instead. */
  readonly name = computed(() => [this.title.value, this.style.name].find((name) => name && name !== APP_NAME) ?? APP_NAME)
  readonly phase = ref<PagePhase>('hidden')
  /** Whether the page slides in when it opens. */
  readonly slidesIn = ref(false)
  readonly component = shallowRef<Component>()
  readonly hasFailed = ref(false)
  /** The server no longer has this page's chunk because of a new release: the app must be reloaded. */
  readonly isOutdated = ref(false)
  instance: ComponentPublicInstance | null = null
  /** Every back button calls this instead of `navigateBack`. For pages that ask before they close, or then open another page. */
  backHandler?: () => unknown
  readonly isOpenedByLink = isFollowingLink
  /** Whether the user has tapped since the page opened. */
  wasTapped = false
  private isMounted = false
  private readonly listeners = new Map<PageEvent, Set<PageListener>>()

  constructor(
    readonly route: string,
    readonly query: PageValues,
  ) {
    this.style = getPageOptions(route)
    this.title = ref(this.style.navigationBarTitleText ?? '')
    this.load()
  }

  async load(): Promise<void> {
    this.hasFailed.value = this.isOutdated.value = false
    this.isMounted = false
    // Browsers have no timeout for loading a chunk, so show an error after a while. If the chunk still arrives later, the page opens.
    const timeout = setTimeout(() => (this.hasFailed.value = true), LOAD_TIMEOUT)
    try {
      // If the server is reachable, either the connection was lost for a moment, or a new release has replaced the chunk.
      const page = await loadPage(this.route).catch(async (error) => {
        if (!(await isServerReachable())) throw error
        this.isOutdated.value = true
        return loadPage(this.route)
      })
      this.component.value = markRaw(page)
      this.hasFailed.value = this.isOutdated.value = false
    } catch (error) {
      console.error(error)
      this.hasFailed.value = true
      retryOnReconnect(this.retryLoad)
    } finally {
      clearTimeout(timeout)
    }
  }

  /** Loads the page again if its chunk failed to load. Called when the user returns to the page, and when the phone is online again. */
  readonly retryLoad = (): unknown => this.hasFailed.value && !this.component.value && this.load()

  on(event: PageEvent, listener: PageListener): () => void {
    const listeners = this.listeners.get(event) ?? new Set()
    this.listeners.set(event, listeners.add(listener))
    return () => listeners.delete(listener)
  }

  /** Calls the listeners and waits for all of them. Their errors are reported as unhandled rejections, see `catchFailures`. */
  async emit(event: PageEvent, value?: string): Promise<void> {
    const results = [...(this.listeners.get(event) ?? [])].map(async (listener) => listener(value))
    await Promise.allSettled(results)
    for (const result of results) result.catch((error) => Promise.reject(error))
  }

  readonly setInstance = (instance: unknown): void => {
    this.instance = instance as ComponentPublicInstance | null
  }

  onMounted(): void {
    if (this.isMounted) return
    this.isMounted = true
    if (this.phase.value === 'top') this.emit('show')
  }

  activate(): void {
    this.phase.value = 'top'
    this.retryLoad()
    if (this.isMounted) this.emit('show')
  }

  deactivate(phase: PagePhase = 'hidden'): void {
    if (this.phase.value === 'top' && this.isMounted) this.emit('hide')
    this.phase.value = phase
  }
}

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

function addPage(page: StackedPage): StackedPage {
  pages.push(page)
  return page
}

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
const pagesInHistory = () => (hasHomeEntry && !isTabRoute(pageStack[0].route) ? [homeEntry, ...pageStack] : pageStack)

/** Makes `next` the top page, above the pages to keep. All other pages of the stack are closed. */
function showPage(next: StackedPage, pagesToKeep: StackedPage[], slide: 'in' | 'out' | 'none'): void {
  const previousTop = topPage()
  const closedPages = pageStack.filter((page) => page !== next && !pagesToKeep.includes(page))
  pageStack.splice(0, pageStack.length, ...pagesToKeep, next)
  // If a link opened the top page and the user hasn't tapped it yet, the pages that it opens count as opened by the link too.
  isFollowingLink = next.isOpenedByLink && !next.wasTapped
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

// ---- navigation in the browser ----

/** The number of the first page that the current account opened. Pages with a lower number belong to a previous account. */
let firstPageOfAccount = 0

/**
 * Prevents the browser's forward button from opening pages that were opened until now: their values may belong to the previous
 * account.
 */
export function forgetClosedPages(): void {
  firstPageOfAccount = pageCount + 1
  clearStoredValues()
}

function belongsToPreviousAccount(pageKey = ''): boolean {
  const [pageRunId, number] = pageKey.split('-')
  return pageRunId === runId && Number(number) < firstPageOfAccount
}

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
  isFollowingLink = !entry || entry.isOpenedByLink
  const linkValues = valuesFromLink(route, Object.fromEntries(new URLSearchParams(search)))
  const values = withoutTriggerParams(route, { ...linkValues, ...storedValues(entry?.pageKey) })
  const page = isBlocked ? getPage(isOfPreviousAccount ? HOME_ROUTE : fallbackRoute) : getPage(route, values)
  const isAddedToStack = entry && isForward && !isBlocked && !isTabRoute(route)
  if (!isAddedToStack) {
    forgetHistory()
    hasHomeEntry = false
  }
  showPage(page, isAddedToStack ? [...pageStack] : [], 'none')
}

onOverlayOpen(() => {
  if (pagesInHistory().length === 1) addExitEntry(pageStack[0])
})

function encodeQuery(query: PageQuery): PageValues {
  return Object.fromEntries(
    Object.entries(query)
      .filter(([, value]) => value !== undefined && value !== null)
      .map(([key, value]) => [key, typeof value === 'object' ? JSON.stringify(value) : String(value)]),
  )
}

/** Returns the tab page if it is already open, otherwise a new page. */
function getPage(route: string, query: PageValues = {}): StackedPage {
  const tab = isTabRoute(route) ? pages.find((page) => page.route === route && page.phase.value !== 'leaving') : undefined
  return tab ?? addPage(new StackedPage(route, query))
}

// ---- navigation in the app ----

/** Returns the query that a new page may get, or undefined if a link tries to open an `internalOnly` page. */
function getAllowedQuery(route: PageRoute, query: PageQuery): PageValues | undefined {
  const values = encodeQuery(query)
  if (!isFollowingLink) return values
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
  showPage(addPage(new StackedPage(route, values)), [], 'none')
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

/**
 * The source of a route in text form. It decides which pages the route may open, and which values it may pass.
 * - "link": a link from outside, which anybody can write. It may only contain ids and codes, and no `triggerParams`.
 * - "platform": a menu, banner or article of the backend. The same limits apply; the page fetches the rest.
 * - "mall": a page of the mall. It may pass on all values, including `triggerParams`.
 * - "app": the app itself, which got the route back from a web page. It may open any page.
 */
export type RouteSource = 'link' | 'platform' | 'mall' | 'app'

/** Opens a route in text form. Returns false if the app has no such page, or the source may not open it. */
export function openRoute(
  text: string,
  query: PageQuery = {},
  open: typeof navigateTo = navigateTo,
  source: RouteSource = 'platform',
): boolean {
  const [path, search = ''] = decodeRoute(text).split(/\?(.*)/s)
  const route = path.startsWith('/') ? path : `/${path}`
  if (!isPageRoute(route)) return false
  const { internalOnly, fallbackRoute = '' } = getPageOptions(route)
  if (internalOnly && source !== 'app') return openRoute(fallbackRoute, {}, open, source)
  const values = { ...Object.fromEntries(new URLSearchParams(search)), ...encodeQuery(query) }
  isFollowingLink = source === 'link'
  open(route, source === 'link' || source === 'platform' ? withoutTriggerParams(route, valuesFromLink(route, values)) : values)
  return true
}

/** No page has this route, so the app shows "not found". */
const NOT_FOUND_ROUTE = '/link' as PageRoute

/** Opens the page of a link from outside the app, or "not found" if there is no such page. */
export function openLink(text: string): void {
  if (!openRoute(text, {}, navigateTo, 'link')) navigateTo(NOT_FOUND_ROUTE)
}

/** Decodes a route in text form. Some sources encode the whole route, and some even twice. */
export function decodeRoute(text: string): string {
  try {
    return /^\s*%(25)*2F/i.test(text) ? decodeRoute(decodeURIComponent(text)) : text.trim()
  } catch {
    return ''
  }
}

/** Converts a route and its query to text. A web page gets this text and sends it back to the app, which opens it with `openRoute`. */
export const serializeRoute = (route: PageRoute, query: PageQuery = {}): string => `${route}?${new URLSearchParams(encodeQuery(query))}`

// Tell the top page when the app goes to the background or comes to the foreground.
document.addEventListener('visibilitychange', () => {
  nextTick(() => topPage()?.emit(document.hidden ? 'hide' : 'show'))
})
// When the phone is online again, retry what has failed.
window.addEventListener('online', () => {
  for (const page of pages) page.retryLoad()
  if (!document.hidden) topPage()?.emit('show')
})
