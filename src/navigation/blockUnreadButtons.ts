// Many users tap twice, or tap repeatedly until something happens. This file keeps them from confirming what they haven't read: a
// `van-button` that appears at the position of the last tap ignores taps until it has been visible for a second without another tap.
// Options, links and fields work immediately, because they submit nothing, and quick users would lose their choice.

/** In milliseconds. The second tap of a slow double tap comes up to 800 ms after the first. */
const READING_TIME = 1000
/** In milliseconds. Shorter, because going back submits nothing, and users close several pages in quick succession. */
const READING_TIME_OF_BACK_BUTTON = 400
/** In milliseconds. The result of a tap can appear this long after it: a price takes up to 20 seconds. */
const MAX_WAITING_TIME = 30_000

/** In px. Taps that are further apart, horizontally or vertically, count as different spots. Repeated taps can be 35 px apart. */
const SPOT_RADIUS = 44
/** In px. Buttons within this distance of the spot are blocked too, because browsers apply a touch to the nearest button. */
const REACH = 40
const OFFSETS = [0, -REACH, REACH]

/** The overlay behind a popup. A tap on it closes the popup. */
const MASK = '.van-overlay'
/** The classes `submits` and `submits-nothing` are for exceptions: options that submit something, and `van-button`s that don't. */
const BUTTONS = `.van-button:not(.submits-nothing), .submits, .page-bar__back, ${MASK}`

/** The position of the first of several quick taps. NaN if no position is being watched. */
let spot = { x: NaN, y: NaN }
let lastTapAt = 0
/** Buttons at the spot that were visible before the first tap, or for a second without a tap. They accept taps. */
const readButtons = new Set<Element>()
/** Buttons that have appeared at the spot since, with the time of their appearance or of the last tap after it. They are blocked. */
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
    // Without pointer events, a mask would let taps through to the page behind it. `handleClick` ignores taps on it instead.
    if (!button.matches(MASK)) button.style.pointerEvents = 'none'
  }
}

// ---- watching the spot ----

/** The open page's scroll container, and its position in the last frame. */
let scroller: Element | null = null
let scrollTop = 0
/** The scroll position when the user began to scroll. */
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
  // After real scrolling, other buttons are at the spot, and the user has seen them before. A tap with a moving finger scrolls only a few px.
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
const observer = new MutationObserver(() => {
  watchSpot()
  // Block new buttons before the browser can handle another tap, which may come before the next frame.
  if (!Number.isNaN(spot.x)) blockNewButtons(changedAt)
})

// ---- taps ----

/** The position of the last tap. */
let pressedAt = spot

const isNear = ({ clientX, clientY }: PointerEvent, { x, y }: typeof spot) =>
  Math.max(Math.abs(clientX - x), Math.abs(clientY - y)) <= SPOT_RADIUS

function handleDown(event: PointerEvent): void {
  const now = performance.now()
  // Without a scheduled frame, the page hasn't changed for a second, so the user could read all buttons. The scroll position is checked for
  // the browser tests, which scroll to a button and tap it within one frame.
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
  // Vant reuses the button elements of a dialog for the next dialog, so they count as new after each tap.
  if (target.closest('.van-dialog__footer')) readButtons.clear()
}

function handleScrollStart(): void {
  scrollStart ??= scrollTop
  watchSpot()
}

document.addEventListener('pointerdown', handleDown, true)
// A swipe doesn't count as a tap.
document.addEventListener('pointerup', (event) => isNear(event, pressedAt) || forgetSpot(), true)
for (const event of ['pointercancel', 'wheel']) document.addEventListener(event, handleScrollStart, { capture: true, passive: true })
document.addEventListener('click', handleClick, true)
// After typing, the last tap was on the keyboard.
document.addEventListener('beforeinput', forgetSpot, true)
