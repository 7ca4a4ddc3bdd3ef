// Users tap twice, or tap on until something happens. Quick taps on one spot belong to the buttons that were there at the first of them.
// A button that appears under the finger meanwhile can't be hit until the user has paused. Everything else on the screen works at once.

/** In milliseconds. Between the taps of a slow double tap are up to 800. */
const PAUSE = 1000
/** Going back changes nothing, so a back button only ignores fast double taps. */
const PAUSE_BEFORE_GOING_BACK = 400

/** In px. Two taps that are further apart, horizontally or vertically, are on different spots. */
const SPOT_RADIUS = 24
/** In px. Browsers move a touch to a button near it, so the buttons around the spot count too. Less than the size of a button. */
const REACH = 40
const OFFSETS = [0, -REACH, REACH]

/** Also the mask of a popup, because a tap on it closes the popup. */
const BUTTONS = 'button, a, [type=checkbox], [role=button], [role=checkbox], [role=radio], [role=switch], .van-overlay'

let spot = { x: 0, y: 0 }
/** Infinity while the finger is on the screen, -Infinity after a pause. */
let lastTapAt = -Infinity
/** The buttons that were at the spot when the user first tapped there. */
const knownButtons = new Set<Element>()
const blockedButtons = new Set<HTMLElement>()
let frame = 0
/** The open page's scroll container, and its position in the last frame. */
let scroller: Element | null = null
let scrollTop = 0

const getPause = (button: Element) => (button.matches('.page-bar__back') ? PAUSE_BEFORE_GOING_BACK : PAUSE)
const isElsewhere = ({ clientX, clientY }: PointerEvent) => Math.max(Math.abs(clientX - spot.x), Math.abs(clientY - spot.y)) > SPOT_RADIUS

function findButtons(): Set<HTMLElement> {
  const elements = OFFSETS.flatMap((x) => OFFSETS.map((y) => document.elementFromPoint(spot.x + x, spot.y + y)))
  return new Set(elements.flatMap((element) => element?.closest<HTMLElement>(BUTTONS) ?? []))
}

function unblock(button: HTMLElement): void {
  button.style.pointerEvents = ''
  blockedButtons.delete(button)
  knownButtons.add(button)
}

function reset(): void {
  lastTapAt = -Infinity
  blockedButtons.forEach(unblock)
  knownButtons.clear()
}

/** Runs in each frame until the user pauses. */
function update(): void {
  const pause = performance.now() - lastTapAt
  if (pause >= PAUSE) return reset()
  for (const button of blockedButtons) if (pause >= getPause(button)) unblock(button)
  for (const button of findButtons()) {
    if (knownButtons.has(button)) continue
    button.style.pointerEvents = 'none'
    blockedButtons.add(button)
  }
  scroller = document.querySelector('.page--top .page__scroll')
  scrollTop = scroller?.scrollTop ?? 0
  cancelAnimationFrame(frame)
  frame = requestAnimationFrame(update)
}

function handleDown(event: PointerEvent): void {
  // A button that was scrolled to the spot isn't new. Browser tests scroll and tap within the same frame.
  const hasScrolled = !!scroller?.closest('.page--top') && scroller.scrollTop !== scrollTop
  if (isElsewhere(event) || hasScrolled || lastTapAt === Infinity) reset()
  // A button may have appeared since the last frame.
  update()
  if (lastTapAt === -Infinity) {
    spot = { x: event.clientX, y: event.clientY }
    findButtons().forEach((button) => knownButtons.add(button))
  }
  lastTapAt = Infinity
  update()
}

function handleUp(): void {
  if (lastTapAt === Infinity) lastTapAt = performance.now()
}

document.addEventListener('pointerdown', handleDown, true)
document.addEventListener('pointerup', handleUp, true)
// Scrolling and dragging are no taps.
document.addEventListener('pointercancel', reset, true)
document.addEventListener('pointermove', (event) => isElsewhere(event) && reset(), true)
// Vant uses the buttons of a dialog again for the next question, so they take one tap.
document.addEventListener('click', ({ target }) => (target as Element).closest('.van-dialog__footer') && knownButtons.clear(), true)
