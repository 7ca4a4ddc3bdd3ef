// The page stack. A page that is opened lies on top of the one before, which keeps its state, its scroll place and
// its typed text until one comes back. Every page of the stack has its own entry in the browser's history, so the
// browser's and the phone's way back is the page's.
import { computed, markRaw, nextTick, ref, shallowReactive, shallowRef } from 'vue'
import type { Component, ComponentPublicInstance } from 'vue'
import { prefersReducedMotion } from '@/utils/prefersReducedMotion'
import { retryOnReconnect } from '@/utils/retryOnReconnect'
import { APP_NAME, HOME_ROUTE, isPageRoute, isTabRoute, windowOptions } from './pageConfig'
import type { PageRoute, TabRoute } from './pageConfig'
import { loadPage } from './loadPage'
import { closeOverlay, hasOverlay, onOverlayOpen } from './overlays'
import { clearStoredValues, storeValues, storedValues, valuesFromLink, withoutActionValues } from './pageValues'
import type { PageValues } from './pageValues'
import { onBrowserNavigation, syncHistory, leaveBaseEntry, forgetHistory, addBaseEntry, goForward } from './history'
import type { HistoryEntry } from './history'

export type QueryValue = string | number | boolean | object | null | undefined
export type PageQuery = Record<string, QueryValue>

export type PageEvent = 'show' | 'hide' | 'unload' | 'pullDown' | 'reachBottom' | 'search'
export type PageListener = (value?: string) => unknown

/** How a page stands on the screen: on top, still seen under the one sliding in, out of sight, or sliding out. */
export type PagePhase = 'top' | 'under' | 'hidden' | 'leaving'

const PATIENCE = 15_000

let count = 0
const run = Date.now().toString(36)

/**
 * Nobody has tapped since a link was opened: whatever opens is the link's doing, also what its page leads on to by itself.
 * None of it acts on a value, and no page opens that acts by being opened.
 */
let linksDoing = false
function noteTap(): void {
  linksDoing = false
  const page = topPage()
  if (page) page.wasTapped = true
}
for (const tap of ['click', 'keydown']) document.addEventListener(tap, noteTap, true)

const serverAnswers = () =>
  fetch(location.pathname, { cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

export class StackedPage {
  readonly key = `${run}-${++count}`
  readonly style
  readonly title
  /** What it is called also where no title is seen. */
  readonly name = computed(() => [this.title.value, this.style.name].find((name) => name && name !== APP_NAME) ?? APP_NAME)
  readonly phase = ref<PagePhase>('hidden')
  /** Slides in instead of being there at once. */
  readonly slidesIn = ref(false)
  readonly component = shallowRef<Component>()
  readonly hasFailed = ref(false)
  /** Its file isn't to be had any more: only the app loaded anew has the page. */
  readonly isOutdated = ref(false)
  instance: ComponentPublicInstance | null = null
  /** Where every way back leads, on pages whose own arrow asks first or doesn't lead to the page below. */
  backHandler?: () => unknown
  /** A link has opened it, and not a tap. */
  readonly isOpenedByLink = linksDoing
  wasTapped = false
  private mounted = false
  private readonly listeners = new Map<PageEvent, Set<PageListener>>()

  constructor(
    readonly route: string,
    readonly query: PageValues,
  ) {
    this.style = windowOptions(route)
    this.title = ref(this.style.navigationBarTitleText ?? '')
    this.load()
  }

  async load(): Promise<void> {
    this.hasFailed.value = this.isOutdated.value = false
    this.mounted = false
    // A browser waits for a file for ever. Should it come after all, the page opens.
    const patience = setTimeout(() => (this.hasFailed.value = true), PATIENCE)
    try {
      // What fails while the server answers may have been a moment's trouble, or the file of a former release.
      const page = await loadPage(this.route).catch(async (error) => {
        if (!(await serverAnswers())) throw error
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
      clearTimeout(patience)
    }
  }

  /** A page that didn't come is asked for again when one comes back to it, and when the connection does. */
  readonly retryLoad = (): unknown => this.hasFailed.value && !this.component.value && this.load()

  on(event: PageEvent, listener: PageListener): () => void {
    const listeners = this.listeners.get(event) ?? new Set()
    this.listeners.set(event, listeners.add(listener))
    return () => listeners.delete(listener)
  }

  /** Resolves when every listener is done, whatever became of it; failures reach the app's error net. */
  async emit(event: PageEvent, value?: string): Promise<void> {
    const answers = [...(this.listeners.get(event) ?? [])].map(async (listener) => listener(value))
    await Promise.allSettled(answers)
    for (const answer of answers) answer.catch((error) => Promise.reject(error))
  }

  readonly setInstance = (instance: unknown): void => {
    this.instance = instance as ComponentPublicInstance | null
  }

  onMounted(): void {
    if (this.mounted) return
    this.mounted = true
    if (this.phase.value === 'top') this.emit('show')
  }

  activate(): void {
    this.phase.value = 'top'
    this.retryLoad()
    if (this.mounted) this.emit('show')
  }

  deactivate(phase: PagePhase = 'hidden'): void {
    if (this.phase.value === 'top' && this.mounted) this.emit('hide')
    this.phase.value = phase
  }
}

/** Everything that is drawn, in the order of opening: the stack, tab pages out of sight, pages sliding out. */
export const pages = shallowReactive<StackedPage[]>([])
/** What one can go back through; the last one is on the screen. */
export const stack = shallowReactive<StackedPage[]>([])

export const topPage = (): StackedPage | undefined => stack.at(-1)

/** What the page below exposes, for instance `query`; nothing when there is none. */
export function previousPage<T extends object>(): Partial<T> | undefined {
  return (stack.at(-2)?.instance ?? undefined) as Partial<T> | undefined
}

// ---- what is on the screen ----

const SLIDE = 240

function draw(page: StackedPage): StackedPage {
  pages.push(page)
  return page
}

function erase(page: StackedPage): void {
  const index = pages.indexOf(page)
  if (index >= 0) pages.splice(index, 1)
  page.instance = null
}

function close(page: StackedPage, slide = false): void {
  page.deactivate('leaving')
  page.emit('unload')
  if (slide && !prefersReducedMotion()) setTimeout(erase, SLIDE, page)
  else erase(page)
}

/** Below what the app has opened alone, the browser's way back finds the home tab, as the page's own arrow does. */
const homeStep = { key: 'home', route: HOME_ROUTE, query: {}, isOpenedByLink: false }
let isOverHome = false
const stepsOf = () => (isOverHome && !isTabRoute(stack[0].route) ? [homeStep, ...stack] : stack)

/** Makes `next` the whole stack, or with `above` the page on top of what is there. */
function show(next: StackedPage, keep: StackedPage[], slide: 'in' | 'out' | 'none'): void {
  const before = topPage()
  const gone = stack.filter((page) => page !== next && !keep.includes(page))
  stack.splice(0, stack.length, ...keep, next)
  // Whoever leaves what a link has opened, be it by the phone's key, goes on with their own.
  linksDoing = next.isOpenedByLink && !next.wasTapped
  // A sign-in on the way has forgotten those of the pages below as well.
  storeValues(next.key, next.route, next.query)
  for (const page of gone) {
    // A tab page waits out of sight until its tab is chosen again.
    if (isTabRoute(page.route) && isTabRoute(next.route)) page.deactivate()
    else close(page, slide === 'out' && page === before)
  }
  if (before && before !== next && !gone.includes(before)) {
    const covered = slide === 'in' && !prefersReducedMotion()
    before.deactivate(covered ? 'under' : 'hidden')
    if (covered) setTimeout(() => before.phase.value === 'under' && before.deactivate(), SLIDE)
  }
  next.slidesIn.value = slide === 'in' && !prefersReducedMotion()
  syncHistory(stepsOf())
  if (before !== next) next.activate()
}

// ---- what the browser does of its own accord ----

let firstOwn = 0

/** Closed pages, whose values may say whose they were, can't be opened again by the browser's way forward. */
export function forgetClosedPages(): void {
  firstOwn = count + 1
  clearStoredValues()
}

function isForgotten(key = ''): boolean {
  const [start, number] = key.split('-')
  return start === run && Number(number) < firstOwn
}

/** Counts the pages that the browser's or the phone's way back, and not the app, has led to. */
export const browserNavigationCount = ref(0)

/** Opens the first page. Then the stack goes along when the browser goes back, forward, or to an address of its own. */
export const startNavigation = (): void =>
  onBrowserNavigation((step, steps) => {
    const isHere = !!step && step.page === topPage()?.key
    if (!isHere || step.isBase) {
      // What lies over the page closes first: the browser has gone back already, and returns.
      if (steps === -1 && hasOverlay()) {
        goForward()
        return void closeOverlay()
      }
      if (step?.isBase && stack.length === 1) return leaveBaseEntry()
    }
    if (isHere) return
    // So does the page itself where its own arrow asks first, or leads elsewhere.
    const backHandler = topPage()?.backHandler
    if (steps === -1 && backHandler) {
      goForward()
      return void backHandler()
    }
    browserNavigationCount.value += 1
    const index = stack.findIndex((page) => page.key === step?.page)
    if (index >= 0) show(stack[index], stack.slice(0, index), 'out')
    else openAddressed(step, steps > 0)
  })

function openAddressed(step: HistoryEntry | null, isAhead: boolean): void {
  const [path, search] = location.hash.replace(/^#?\/?/, '/').split(/\?(.*)/s)
  const route = path === '/' ? HOME_ROUTE : path
  const { internalOnly, survivesReload, fallbackRoute = HOME_ROUTE } = windowOptions(route)
  const isReload = !stack.length && !!step && !step.isOpenedByLink
  const forgotten = isForgotten(step?.page)
  const guarded = (internalOnly && !(survivesReload && isReload)) || forgotten
  // What the app has opened itself has a step. A reload gives it back, but does nothing again.
  linksDoing = !step || step.isOpenedByLink
  const given = valuesFromLink(route, Object.fromEntries(new URLSearchParams(search)))
  const values = withoutActionValues(route, { ...given, ...storedValues(step?.page) })
  const page = guarded ? pageOf(forgotten ? HOME_ROUTE : fallbackRoute) : pageOf(route, values)
  const goesOn = step && isAhead && !guarded && !isTabRoute(route)
  if (!goesOn) {
    forgetHistory()
    isOverHome = false
  }
  show(page, goesOn ? [...stack] : [], 'none')
}

onOverlayOpen(() => {
  if (stepsOf().length === 1) addBaseEntry(stack[0])
})

function writeQuery(query: PageQuery): PageValues {
  return Object.fromEntries(
    Object.entries(query)
      .filter(([, value]) => value !== undefined && value !== null)
      .map(([key, value]) => [key, typeof value === 'object' ? JSON.stringify(value) : String(value)]),
  )
}

/** A tab page that is already there, or a new page. */
function pageOf(route: string, query: PageValues = {}): StackedPage {
  const tab = isTabRoute(route) ? pages.find((page) => page.route === route && page.phase.value !== 'leaving') : undefined
  return tab ?? draw(new StackedPage(route, query))
}

// ---- moves ----

/** What a page is opened with, or nothing when it must not open. */
function admitted(route: PageRoute, query: PageQuery): PageValues | undefined {
  const values = writeQuery(query)
  if (!linksDoing) return values
  return windowOptions(route).internalOnly ? undefined : withoutActionValues(route, values)
}

/** Opens a page on top of the current one. A tab page takes no values. */
export async function navigateTo(route: PageRoute, query: PageQuery = {}): Promise<void> {
  if (isTabRoute(route)) return switchTab(route)
  const values = admitted(route, query)
  if (!values) return
  show(pageOf(route, values), [...stack], 'in')
}

/** Opens a page in place of the current one, or of more than one. */
export async function redirectTo(route: PageRoute, query: PageQuery = {}, places = 1): Promise<void> {
  if (isTabRoute(route)) return switchTab(route)
  const values = admitted(route, query)
  if (!values) return
  show(pageOf(route, values), stack.slice(0, -places), 'none')
}

/** Closes every page, tab pages too, and opens one. */
export async function reLaunch(route: PageRoute, query: PageQuery = {}): Promise<void> {
  const values = admitted(route, query)
  if (!values) return
  const old = [...pages]
  isOverHome = true
  show(draw(new StackedPage(route, values)), [], 'none')
  for (const tab of old) if (pages.includes(tab) && tab.phase.value !== 'leaving') close(tab)
}

/** Shows a tab page; the other tab pages stay as they are, everything above them closes. */
export async function switchTab(route: TabRoute): Promise<void> {
  show(pageOf(route), [], stack.length > 1 ? 'out' : 'none')
}

/** Goes back; from an only page to the home tab. */
export async function navigateBack(delta = 1): Promise<void> {
  if (stack.length === 1) return isTabRoute(stack[0].route) ? undefined : switchTab(HOME_ROUTE)
  const index = Math.max(0, stack.length - 1 - delta)
  show(stack[index], stack.slice(0, index), 'out')
}

/**
 * Who has written a route that comes as text, and what it may do.
 * - "link": anybody. It brings references, and nothing is done for it.
 * - "platform": a menu, a banner, an article of the backend. It brings references too, and the page asks for the rest.
 * - "mall": its pages may pay and sign.
 * - "app": the app itself, which gets it back from a web page. It may lead to any page.
 */
export type RouteSource = 'link' | 'platform' | 'mall' | 'app'

/** Opens a route that comes as text. False when the app has no such page, or none that its sender may open. */
export function openRoute(
  text: string,
  query: PageQuery = {},
  open: typeof navigateTo = navigateTo,
  sender: RouteSource = 'platform',
): boolean {
  const [path, search = ''] = decodeRoute(text).split(/\?(.*)/s)
  const route = path.startsWith('/') ? path : `/${path}`
  if (!isPageRoute(route)) return false
  const { internalOnly, fallbackRoute = '' } = windowOptions(route)
  if (internalOnly && sender !== 'app') return openRoute(fallbackRoute, {}, open, sender)
  const values = { ...Object.fromEntries(new URLSearchParams(search)), ...writeQuery(query) }
  linksDoing = sender === 'link'
  open(route, sender === 'link' || sender === 'platform' ? withoutActionValues(route, valuesFromLink(route, values)) : values)
  return true
}

const NOWHERE = '/link' as PageRoute

/** Opens what a link from outside the app names, and says so where that is nothing. */
export function openLink(text: string): void {
  if (!openRoute(text, {}, navigateTo, 'link')) navigateTo(NOWHERE)
}

/** Some senders encode the whole route, some twice. */
export function decodeRoute(text: string): string {
  try {
    return /^\s*%(25)*2F/i.test(text) ? decodeRoute(decodeURIComponent(text)) : text.trim()
  } catch {
    return ''
  }
}

/** A route with its values as one text, for a web page that hands it back: `openRoute` reads it. */
export const serializeRoute = (route: PageRoute, query: PageQuery = {}): string => `${route}?${new URLSearchParams(writeQuery(query))}`

/** When the app goes to the back or comes to the front, so does the page on the screen. */
document.addEventListener('visibilitychange', () => {
  nextTick(() => topPage()?.emit(document.hidden ? 'hide' : 'show'))
})
/** What didn't come without a connection is asked for again as soon as there is one. */
window.addEventListener('online', () => {
  for (const page of pages) page.retryLoad()
  if (!document.hidden) topPage()?.emit('show')
})
