// Users tap twice, or tap on until something happens. So a button that appears where they have tapped last can't be hit until it has been
// there for a second without another tap. Everything else on the screen works at once.

/** In milliseconds. Between the taps of a slow double tap are up to 800. */
const READING_TIME = 1000
/** Going back submits nothing, and users close several pages quickly. So a back button only ignores fast double taps. */
const READING_TIME_OF_BACK_BUTTON = 400
/** In milliseconds. How long after a tap its result may appear. A price takes up to 20 seconds. */
const MAX_WAITING_TIME = 30_000

/** In px. Two taps that are further apart, horizontally or vertically, are on different spots. A hasty finger can slip by 35 px. */
const SPOT_RADIUS = 44
/** In px. Browsers move a touch to a button near it, so the buttons around the spot count too. Less than the size of a button. */
const REACH = 40
const OFFSETS = [0, -REACH, REACH]

/** The mask of a popup. A tap on it closes the popup. */
const MASK = '.van-overlay'
/** Without the retry button below an error: it changes nothing, and each failed attempt creates a new one, so users must be able to tap on. */
const BUTTONS = `button:not(.page__error *), a, [type=checkbox], [role=button], [role=checkbox], [role=radio], [role=switch], ${MASK}`

/** Where the user tapped first, if quick taps follow each other. */
let spot = { x: NaN, y: NaN }
let lastTapAt = 0
/** The buttons at the spot that the user could read before they tapped. */
const readButtons = new Set<Element>()
/** The buttons that have appeared there since, and the time of their appearance or of the last tap after it. */
const unreadButtons = new Map<HTMLElement, number>()

const getReadingTime = (button: Element) => (button.matches('.page-bar__back') ? READING_TIME_OF_BACK_BUTTON : READING_TIME)

function findButtons(): Set<HTMLElement> {
  const elements = OFFSETS.flatMap((x) => OFFSETS.map((y) => document.elementFromPoint(spot.x + x, spot.y + y)))
  return new Set(elements.flatMap((element) => element?.closest<HTMLElement>(BUTTONS) ?? []))
}

function unblock(button: HTMLElement): void {
  button.style.pointerEvents = ''
  unreadButtons.delete(button)
  readButtons.add(button)
}

function blockNewButtons(now: number): void {
  for (const [button, since] of unreadButtons) if (now - since >= getReadingTime(button)) unblock(button)
  for (const button of findButtons()) {
    if (readButtons.has(button) || unreadButtons.has(button)) continue
    unreadButtons.set(button, now)
    // A mask must stay in the way of the page behind it, see `handleClick`.
    if (!button.matches(MASK)) button.style.pointerEvents = 'none'
  }
}

// ---- watching the spot ----

/** The open page's scroll container, and its position in the last frame. */
let scroller: Element | null = null
let scrollTop = 0
/** Where the page was when the user began to scroll. */
let scrollStart: number | undefined

/** Remembers the page's scroll position. Returns whether it has changed since the last call. */
function updateScrollPosition(): boolean {
  const [previousScroller, previousTop] = [scroller, scrollTop]
  scroller = document.querySelector('.page--top .page__scroll')
  scrollTop = scroller?.scrollTop ?? 0
  return scroller === previousScroller && scrollTop !== previousTop
}

function forgetSpot(): void {
  for (const button of unreadButtons.keys()) unblock(button)
  readButtons.clear()
  spot = { x: NaN, y: NaN }
}

let frame = 0
let changedAt = 0

/** Runs in each frame until nothing has changed for a second. */
function update(): void {
  const now = performance.now()
  frame = 0
  updateScrollPosition()
  // Buttons that the user scrolls to the spot aren't new. A finger that only slips scrolls a little.
  const hasUserScrolled = scrollStart !== undefined && Math.abs(scrollTop - scrollStart) > SPOT_RADIUS
  if (hasUserScrolled || now - lastTapAt > MAX_WAITING_TIME) forgetSpot()
  if (Number.isNaN(spot.x)) return observer.disconnect()
  blockNewButtons(now)
  if (unreadButtons.size || now - changedAt < READING_TIME) frame = requestAnimationFrame(update)
}

function watchSpot(): void {
  changedAt = performance.now()
  frame ||= requestAnimationFrame(update)
}
const observer = new MutationObserver(watchSpot)

// ---- taps ----

/** The position of the last tap. */
let pressedAt = spot

const isNear = ({ clientX, clientY }: PointerEvent, { x, y }: typeof spot) =>
  Math.max(Math.abs(clientX - x), Math.abs(clientY - y)) <= SPOT_RADIUS

function handleDown(event: PointerEvent): void {
  const now = performance.now()
  // If no frame is planned, nothing has changed for a second. Browser tests scroll a button to the spot and tap it within one frame.
  if (!frame || updateScrollPosition() || !isNear(event, pressedAt)) forgetSpot()
  // A button may have appeared since the last frame.
  else blockNewButtons(now)
  pressedAt = { x: event.clientX, y: event.clientY }
  if (Number.isNaN(spot.x) || now - lastTapAt >= READING_TIME) {
    readButtons.clear()
    spot = pressedAt
    for (const button of findButtons()) readButtons.add(button)
  }
  for (const button of unreadButtons.keys()) unreadButtons.set(button, now)
  lastTapAt = now
  scrollStart = undefined
  observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ['class', 'style'] })
  watchSpot()
}

function handleClick(event: MouseEvent): void {
  const target = event.target as HTMLElement
  // `closeOverlay` closes a popup with a click that isn't trusted.
  if (event.isTrusted && target.matches(MASK) && unreadButtons.has(target)) event.stopPropagation()
  // Vant uses the buttons of a dialog again for the next question, so they take one tap.
  if (target.closest('.van-dialog__footer')) readButtons.clear()
}

function handleScrollStart(): void {
  scrollStart ??= scrollTop
  watchSpot()
}

document.addEventListener('pointerdown', handleDown, true)
// A swipe is no tap.
document.addEventListener('pointerup', (event) => isNear(event, pressedAt) || forgetSpot(), true)
for (const event of ['pointercancel', 'wheel']) document.addEventListener(event, handleScrollStart, { capture: true, passive: true })
document.addEventListener('click', handleClick, true)
