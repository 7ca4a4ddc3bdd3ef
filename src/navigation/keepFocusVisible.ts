// What is typed into or reached by keys is seen whole. Bars stick to the edges of what scrolls: titles, tabs and filters at the
// top, the main action at the bottom. The browser is told how much of it they take, and moves the field beside them.

const GAP = 16

const scrolls = (element: Element) => element.scrollHeight > element.clientHeight && /auto|scroll/.test(getComputedStyle(element).overflowY)

/** The bar at a place; not one that the field itself lies in. */
function barAt(x: number, y: number, field: Element): DOMRect | undefined {
  for (let element = document.elementFromPoint(x, y); element && !element.contains(field); element = element.parentElement) {
    if (!field.contains(element) && /sticky|fixed/.test(getComputedStyle(element).position)) return element.getBoundingClientRect()
  }
}

/** How much room the bars take at both edges; there may be several, one below the other. */
function takenIn(box: Element, field: Element): { head: number; foot: number } {
  const { top, bottom, height } = box.getBoundingClientRect()
  const { left, width } = field.getBoundingClientRect()
  const x = left + width / 2
  const bars = (y: number, step: 1 | -1): number => {
    const bar = barAt(x, y + step, field)
    const end = bar && (step > 0 ? bar.bottom : bar.top)
    // What dims the whole page is no bar.
    return end === undefined || bar!.height > height / 2 || (end - y) * step <= 0 ? y : bars(end, step)
  }
  return { head: bars(top, 1) - top, foot: bottom - bars(bottom, -1) }
}

/** Where little is left of the screen, as above the keyboard, the bar with the main action gives way and waits at the page's end. */
function lowerBar(page: Element, isUsed: boolean): void {
  const bar = page.querySelector<HTMLElement>('.action-bar')
  page.classList.toggle('page__scroll--low', isUsed && !!bar && bar.offsetHeight > page.clientHeight / 3)
}

function keepFocusVisible(): void {
  const field = document.activeElement as HTMLElement
  const page = field.closest('.page__scroll')
  // Pages, their titles and dialogs come by themselves, and only take the focus to be read out.
  const isUsed = field.matches(':focus-visible:not(.page, h1, [role=dialog])')
  if (page && !field.closest('.action-bar')) lowerBar(page, isUsed)
  if (!isUsed) return
  for (let box = field.parentElement; box; box = box.parentElement) {
    if (!scrolls(box)) continue
    const { head, foot } = takenIn(box, field)
    box.style.scrollPaddingBlock = `${head + GAP}px ${foot + GAP}px`
  }
  // The browser has moved it before the bars were measured. A long text is moved to where one writes.
  if (!field.matches('textarea') || field.offsetHeight < window.innerHeight / 3) field.scrollIntoView({ block: 'nearest' })
}

document.addEventListener('focusin', keepFocusVisible)
// What is ticked or pressed may bring a bar, which then lies over it.
document.addEventListener('click', ({ target }) => target === document.activeElement && requestAnimationFrame(keepFocusVisible))
// The keyboard comes and goes.
window.addEventListener('resize', keepFocusVisible)
