// The browser's history. Every page of the stack has a step of its own there, with its address behind the "#", so the browser's
// and the phone's way back is the page's. The stack says how it shall be, and the browser, whose ways back take time, is
// brought in line with it.
import { addressValues } from './pageValues'
import type { PageValues } from './pageValues'

interface SteppedPage {
  key: string
  route: string
  query: PageValues
  isOpenedByLink: boolean
}

/** What the browser keeps with a step. An address that was typed has nothing yet. */
export interface HistoryEntry {
  page: string
  /** Counted from the first step of the app. */
  index: number
  /** A link has opened it, and not a tap. */
  isOpenedByLink: boolean
  /** Below an only page, and never stood on. */
  isBase?: boolean
  isAboveBase?: boolean
}

const stepHere = (): HistoryEntry | null => history.state

/** Where the browser stands, and the steps of the stack's pages up to there. */
let place = 0
let written: Pick<HistoryEntry, 'page' | 'index'>[] = []
let wanted: SteppedPage[] = []
/** The browser is on its way there. */
let way: { goal: number; patience: ReturnType<typeof setTimeout> } | undefined

function write(
  how: 'pushState' | 'replaceState',
  { key: page, route, query, isOpenedByLink: linked }: SteppedPage,
  mark?: Partial<HistoryEntry>,
): void {
  if (how === 'pushState') place += 1
  const values = String(new URLSearchParams(addressValues(route, query)))
  history[how]({ page, index: place, isOpenedByLink: linked, ...mark } satisfies HistoryEntry, '', `#${route}${values && '?'}${values}`)
  written = [...written.filter((step) => step.index < place), { page, index: place }]
}

/** Goes back over the steps of closed pages, then gives each new page its own. */
export function syncHistory(pages = wanted, tries = 20): void {
  wanted = [...pages]
  if (way) return
  written = written.filter((step) => step.index <= place)
  // A step that the browser has taken by itself belongs to the page that it has led to.
  if (written.at(-1)?.index !== place) written.push({ page: '', index: place })
  let done = 0
  while (done < wanted.length && wanted[done].key === written[done]?.page) done += 1
  const goal = written[Math.min(done, wanted.length - 1, written.length - 1)].index
  if (goal < place && tries) return travel(goal, tries - 1)
  const [first, ...others] = wanted.slice(done)
  if (first) write(done < written.length ? 'replaceState' : 'pushState', first)
  for (const page of others) write('pushState', page)
}

/** The steps taken until now lead to pages that are closed; whoever goes back over them opens those anew. */
export function forgetHistory(): void {
  written = []
}

/**
 * An outside page that was shown in one of the app's may have left steps of its own in the history: where the browser can't
 * pass over them, they are taken one by one, and no event tells of them.
 */
function travel(goal: number, tries?: number): void {
  const navigation: Navigation | undefined = window.navigation
  const entry = navigation?.entries()[navigation.currentEntry!.index + goal - place]
  way = { goal, patience: setTimeout(arrive, 1000, tries) }
  if (entry) navigation.traverseTo(entry.key)
  else history.go(goal - place)
}

/** The browser has come to rest; an address that was typed has no place yet. */
function rest(otherwise: number): void {
  clearTimeout(way?.patience)
  way = undefined
  place = stepHere()?.index ?? otherwise
}

function arrive(tries?: number): void {
  rest(place)
  syncHistory(wanted, tries)
}

export const goForward = (): void => travel(place + 1)

/** Calls `follow` at the start, and whenever the browser has moved of its own accord, with the number of steps: below 0 it went back. */
export function onBrowserNavigation(follow: (step: HistoryEntry | null, steps: number) => void): void {
  function moved(): void {
    const before = way?.goal ?? place
    rest(before + 1)
    follow(stepHere(), place - before)
  }
  window.addEventListener('popstate', (event) => {
    // Vant would close its dialogs at every move in the history, also at the app's own.
    event.stopImmediatePropagation()
    if (way && Number(stepHere()?.index) >= way.goal) arrive()
    else moved()
  })
  moved()
}

/**
 * Below an only page the browser has nothing of the app to go back to, and would leave it with whatever lies over the
 * page. So the page gets a second step, and the first one is the floor.
 */
export function addBaseEntry(page: SteppedPage): void {
  if (way || stepHere()?.isAboveBase) return
  write('replaceState', page, { isBase: true })
  write('pushState', page, { isAboveBase: true })
  written.shift()
}

/** From the floor there is only the way out. */
export function leaveBaseEntry(): void {
  history.back()
  // There may be nowhere to go.
  setTimeout(() => stepHere()?.isBase && !way && goForward(), 500)
}
