// The browser's history. Every page of the stack has its own entry there, with its address behind the "#", so the back button of
// the browser or phone closes the page. The stack defines which entries there should be; this file brings the browser in line
// with it. Going back in the browser takes time.
import { addressValues } from './pageValues'
import type { PageValues } from './pageValues'

interface PageInHistory {
  key: string
  route: string
  query: PageValues
  isOpenedByLink: boolean
}

/** The state that the browser stores with a history entry. An address that the user typed has none yet. */
export interface HistoryEntry {
  /** The key of the page. */
  page: string
  /** Counts from 0, the first entry of the app. */
  index: number
  isOpenedByLink: boolean
  /** The entry below the app's only page, see `addBaseEntry`. */
  isBase?: boolean
  isAboveBase?: boolean
}

const currentEntry = (): HistoryEntry | null => history.state

let currentIndex = 0
/** The entries up to the current one. */
let entries: Pick<HistoryEntry, 'page' | 'index'>[] = []
/** The pages that should have an entry. */
let wantedPages: PageInHistory[] = []
/** Set while the browser goes to another entry. */
let traversal: { targetIndex: number; timeout: ReturnType<typeof setTimeout> } | undefined

function writeEntry(method: 'pushState' | 'replaceState', page: PageInHistory, flags?: Partial<HistoryEntry>): void {
  const { key, route, query, isOpenedByLink } = page
  if (method === 'pushState') currentIndex += 1
  const values = String(new URLSearchParams(addressValues(route, query)))
  const state = { page: key, index: currentIndex, isOpenedByLink, ...flags } satisfies HistoryEntry
  history[method](state, '', `#${route}${values && '?'}${values}`)
  entries = [...entries.filter(({ index }) => index < currentIndex), { page: key, index: currentIndex }]
}

/** Goes back over the entries of closed pages, then adds an entry for each new page. */
export function syncHistory(pages = wantedPages, remainingTries = 20): void {
  wantedPages = [...pages]
  if (traversal) return
  entries = entries.filter(({ index }) => index <= currentIndex)
  // The browser itself added this entry, for instance for a typed address. The page that it opened gets it.
  if (entries.at(-1)?.index !== currentIndex) entries.push({ page: '', index: currentIndex })
  let matching = 0
  while (matching < wantedPages.length && wantedPages[matching].key === entries[matching]?.page) matching += 1
  const targetIndex = entries[Math.min(matching, wantedPages.length - 1, entries.length - 1)].index
  if (targetIndex < currentIndex && remainingTries) return traverseTo(targetIndex, remainingTries - 1)
  const [first, ...others] = wantedPages.slice(matching)
  if (first) writeEntry(matching < entries.length ? 'replaceState' : 'pushState', first)
  for (const page of others) writeEntry('pushState', page)
}

/** Call this when all pages were closed. Going back to one of the earlier entries then opens its page again. */
export function forgetHistory(): void {
  entries = []
}

/**
 * Goes to another entry. A web page that was shown in an iframe may have added entries of its own. Without the Navigation API the
 * browser goes back over them one by one and emits no event, so the timeout continues.
 */
function traverseTo(targetIndex: number, remainingTries?: number): void {
  const navigation: Navigation | undefined = window.navigation
  const target = navigation?.entries()[navigation.currentEntry!.index + targetIndex - currentIndex]
  traversal = { targetIndex, timeout: setTimeout(finishTraversal, 1000, remainingTries) }
  if (target) navigation.traverseTo(target.key)
  else history.go(targetIndex - currentIndex)
}

/** Reads where the browser is now. An address that the user typed has no index yet and gets `defaultIndex`. */
function updateCurrentIndex(defaultIndex: number): void {
  clearTimeout(traversal?.timeout)
  traversal = undefined
  currentIndex = currentEntry()?.index ?? defaultIndex
}

function finishTraversal(remainingTries?: number): void {
  updateCurrentIndex(currentIndex)
  syncHistory(wantedPages, remainingTries)
}

export const goForward = (): void => traverseTo(currentIndex + 1)

/**
 * Calls the listener at the start, and whenever the user navigates in the browser. `distance` is the number of entries: negative
 * when the user went back.
 */
export function onBrowserNavigation(listener: (entry: HistoryEntry | null, distance: number) => void): void {
  function handleNavigation(): void {
    const previousIndex = traversal?.targetIndex ?? currentIndex
    updateCurrentIndex(previousIndex + 1)
    listener(currentEntry(), currentIndex - previousIndex)
  }
  window.addEventListener('popstate', (event) => {
    // Vant would close its dialogs at every navigation, including the app's own.
    event.stopImmediatePropagation()
    if (traversal && Number(currentEntry()?.index) >= traversal.targetIndex) finishTraversal()
    else handleNavigation()
  })
  handleNavigation()
}

/**
 * If the app has only one page open, going back would leave the app, even if a dialog is open. So the page gets a second entry, and
 * the first one becomes the base entry: when the browser reaches it, the app can close the dialog instead.
 */
export function addBaseEntry(page: PageInHistory): void {
  if (traversal || currentEntry()?.isAboveBase) return
  writeEntry('replaceState', page, { isBase: true })
  writeEntry('pushState', page, { isAboveBase: true })
  entries.shift()
}

/** Leaves the app from the base entry. */
export function leaveBaseEntry(): void {
  history.back()
  // The browser may have no entry before the app's: return to the page.
  setTimeout(() => currentEntry()?.isBase && !traversal && goForward(), 500)
}
