// Scrolls the focused field or button fully into view. Sticky bars cover the edges of scrolling elements: titles, tabs and filters
// at the top, the main action at the bottom. Their heights become the element's scroll padding, so the browser scrolls far enough.

/** Space between a bar and the focused element, in px. */
const GAP = 16

const isScrollable = (element: Element) =>
  element.scrollHeight > element.clientHeight && /auto|scroll/.test(getComputedStyle(element).overflowY)

/** Returns the sticky bar at a point of the screen, unless the bar contains the field. */
function findBarAt(x: number, y: number, field: Element): DOMRect | undefined {
  for (let element = document.elementFromPoint(x, y); element && !element.contains(field); element = element.parentElement) {
    if (!field.contains(element) && /sticky|fixed/.test(getComputedStyle(element).position)) return element.getBoundingClientRect()
  }
}

/** Returns the height that sticky bars cover at the top and at the bottom of the scrolling element, in px. */
function measureBars(scroller: Element, field: Element): { topBars: number; bottomBars: number } {
  const { top, bottom, height } = scroller.getBoundingClientRect()
  const { left, width } = field.getBoundingClientRect()
  const x = left + width / 2
  /** Several bars may follow each other from `y` on, downwards (1) or upwards (-1). Returns where the last one ends. */
  const findEndOfBars = (y: number, direction: 1 | -1): number => {
    const bar = findBarAt(x, y + direction, field)
    const barEdge = bar && (direction > 0 ? bar.bottom : bar.top)
    // An element higher than half of the scroller is a mask over the page, not a bar.
    return barEdge === undefined || bar!.height > height / 2 || (barEdge - y) * direction <= 0 ? y : findEndOfBars(barEdge, direction)
  }
  return { topBars: findEndOfBars(top, 1) - top, bottomBars: bottom - findEndOfBars(bottom, -1) }
}

/** When the open keyboard leaves little space, moves the action bar from the bottom of the screen to the end of the page. */
function unstickActionBar(page: Element, isControlFocused: boolean): void {
  const bar = page.querySelector<HTMLElement>('.action-bar')
  page.classList.toggle('page__scroll--bar-at-end', isControlFocused && !!bar && bar.offsetHeight > page.clientHeight / 3)
}

function keepFocusVisible(): void {
  const field = document.activeElement as HTMLElement
  const page = field.closest('.page__scroll')
  // Don't scroll to pages, titles and dialogs: they get the focus only so that screen readers read them.
  const isControlFocused = field.matches(':focus-visible:not(.page, h1, [role=dialog])')
  if (page && !field.closest('.action-bar')) unstickActionBar(page, isControlFocused)
  if (!isControlFocused) return
  for (let element = field.parentElement; element; element = element.parentElement) {
    if (!isScrollable(element)) continue
    const { topBars, bottomBars } = measureBars(element, field)
    element.style.scrollPaddingBlock = `${topBars + GAP}px ${bottomBars + GAP}px`
  }
  // The browser scrolled before the bars were measured, so scroll again. Skip tall text areas: the browser keeps their cursor visible.
  if (!field.matches('textarea') || field.offsetHeight < window.innerHeight / 3) field.scrollIntoView({ block: 'nearest' })
}

document.addEventListener('focusin', keepFocusVisible)
// A tap on a checkbox or button may make a bar appear that covers the checkbox or button.
document.addEventListener('click', ({ target }) => target === document.activeElement && requestAnimationFrame(keepFocusVisible))
// The window's size changes when the phone's keyboard opens or closes.
window.addEventListener('resize', keepFocusVisible)
