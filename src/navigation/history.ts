// The browser's history. Every page of the stack has its own entry there, with its address behind the "#", so the back button of
// the browser or phone closes the page. After each change of the stack, `syncHistory` updates the entries. Going back over entries is
// asynchronous, so changes that happen meanwhile are applied afterwards.
import { pickUrlValues } from './pageValues'
import type { PageValues } from './pageValues'

interface PageInHistory {
  key: string
  route: string
  query: PageValues
  isOpenedByLink: boolean
}

/** The state that the browser stores with a history entry. It is missing after the user typed an address. */
export interface HistoryEntry {
  pageKey: string
  /** The position in the history. The app's first entry has 0. */
  index: number
  isOpenedByLink: boolean
  /** Whether this is the extra entry below the app's only page. The browser reaches it when the user is about to leave the app. */
  isExitEntry?: boolean
  isAboveExitEntry?: boolean
}

const currentEntry = (): HistoryEntry | null => history.state

let currentIndex = 0
/** The history entries from the first to the current one. */
let entries: Pick<HistoryEntry, 'pageKey' | 'index'>[] = []
/** The pages that should have an entry. */
let wantedPages: PageInHistory[] = []
/** Set while the browser goes to another entry. */
let runningMove: { targetIndex: number; timeout: ReturnType<typeof setTimeout> } | undefined

function writeEntry(method: 'pushState' | 'replaceState', page: PageInHistory, flags?: Partial<HistoryEntry>): void {
  const { key, route, query, isOpenedByLink } = page
  if (method === 'pushState') currentIndex += 1
  const values = String(new URLSearchParams(pickUrlValues(route, query)))
  const state = { pageKey: key, index: currentIndex, isOpenedByLink, ...flags } satisfies HistoryEntry
  history[method](state, '', `#${route}${values && '?'}${values}`)
  entries = [...entries.filter(({ index }) => index < currentIndex), { pageKey: key, index: currentIndex }]
}

/** Goes back over the entries of closed pages, then adds an entry for each new page. */
export function syncHistory(pages = wantedPages, remainingTries = 20): void {
  wantedPages = [...pages]
  if (runningMove) return
  entries = entries.filter(({ index }) => index <= currentIndex)
  // If `entries` lacks the current entry, the browser has added it, for instance for an address that the user typed.
  if (entries.at(-1)?.index !== currentIndex) entries.push({ pageKey: '', index: currentIndex })
  let matchingCount = 0
  while (matchingCount < wantedPages.length && wantedPages[matchingCount].key === entries[matchingCount]?.pageKey) matchingCount += 1
  const targetIndex = entries[Math.min(matchingCount, wantedPages.length - 1, entries.length - 1)].index
  if (targetIndex < currentIndex && remainingTries) return moveToEntry(targetIndex, remainingTries - 1)
  const [firstNewPage, ...otherNewPages] = wantedPages.slice(matchingCount)
  if (firstNewPage) writeEntry(matchingCount < entries.length ? 'replaceState' : 'pushState', firstNewPage)
  for (const page of otherNewPages) writeEntry('pushState', page)
}

/** Call this when all pages were closed. Going back to one of the earlier entries then opens its page again. */
export function forgetHistory(): void {
  entries = []
}

/**
 * Goes to another history entry. Web pages in an iframe may have added entries of their own. In browsers without the Navigation API
 * `history.go` may only reach such an entry, and emits no event. Then the timeout tries again.
 */
function moveToEntry(targetIndex: number, remainingTries?: number): void {
  const navigation: Navigation | undefined = window.navigation
  const target = navigation?.entries()[navigation.currentEntry!.index + targetIndex - currentIndex]
  runningMove = { targetIndex, timeout: setTimeout(finishMove, 1000, remainingTries) }
  if (target) navigation.traverseTo(target.key)
  else history.go(targetIndex - currentIndex)
}

/** Reads the index of the browser's current entry. The entry of a typed address has no index yet and gets `defaultIndex`. */
function updateCurrentIndex(defaultIndex: number): void {
  clearTimeout(runningMove?.timeout)
  runningMove = undefined
  currentIndex = currentEntry()?.index ?? defaultIndex
}

function finishMove(remainingTries?: number): void {
  updateCurrentIndex(currentIndex)
  syncHistory(wantedPages, remainingTries)
}

export const goForward = (): void => moveToEntry(currentIndex + 1)

/**
 * Calls the listener at the start, and whenever the user navigates in the browser. `distance` is the number of entries: negative
 * when the user went back.
 */
export function onBrowserNavigation(listener: (entry: HistoryEntry | null, distance: number) => void): void {
  function handleNavigation(): void {
    const previousIndex = runningMove?.targetIndex ?? currentIndex
    updateCurrentIndex(previousIndex + 1)
    listener(currentEntry(), currentIndex - previousIndex)
  }
  window.addEventListener('popstate', (event) => {
    // Vant would close its dialogs at every navigation, including the app's own.
    event.stopImmediatePropagation()
    if (runningMove && Number(currentEntry()?.index) >= runningMove.targetIndex) finishMove()
    else handleNavigation()
  })
  handleNavigation()
}

/**
 * If the app has only one page open, going back would leave the app, even if a dialog is open. So the page gets a second history entry,
 * and the first one becomes the exit entry: when the browser reaches it, the app can close the dialog instead.
 */
export function addExitEntry(page: PageInHistory): void {
  if (runningMove || currentEntry()?.isAboveExitEntry) return
  writeEntry('replaceState', page, { isExitEntry: true })
  writeEntry('pushState', page, { isAboveExitEntry: true })
  entries.shift()
}

/** Leaves the app. Call this when the browser has gone back to the exit entry. */
export function leaveApp(): void {
  history.back()
  // If the browser has no entry before those of the app, `back` does nothing. Then return to the page that the user wanted to leave.
  setTimeout(() => currentEntry()?.isExitEntry && !runningMove && goForward(), 500)
}
