// Moves a floating button so that it covers no controls and, if possible, no figures and texts.
import { computed, ref, watch } from 'vue'
import type { Ref } from 'vue'

const TAPPABLE_SELECTOR = 'a, button, input, textarea, [role=checkbox], [role=radio], [role=tab], [role=switch], .van-cell--clickable'
const TEXT_SELECTOR = '.figure, .badge, dt, dd, p, h3, h4'
// The following distances are in pixels.
const SEARCH_STEP = 8
const MIN_EDGE_DISTANCE = 8
/** How far the button moves to the side, so that it doesn't cover the icons at the beginning or end of rows. */
const SIDE_SHIFT = 44

/** Returns the areas that the floating button must not cover. In a clickable row without keyboard focus, these are only the icons. */
function getTapTargets(page: Element, floatingButton: Element): DOMRect[] {
  const isRow = (element: Element) =>
    !element.matches('.van-button, .card-button, :focus-visible') && element.clientWidth > page.clientWidth * 0.6
  return [...page.querySelectorAll(TAPPABLE_SELECTOR)]
    .filter((element) => element !== floatingButton)
    .flatMap((element) => (isRow(element) ? [...element.querySelectorAll('.van-icon')] : [element]))
    .map((element) => element.getBoundingClientRect())
    .filter(isVisible)
}

const isVisible = ({ width, top, bottom }: DOMRect) => width && bottom > 0 && top < window.innerHeight

/** Returns the areas of the texts themselves, because their elements may be much wider. */
function getTextAreas(page: Element): DOMRect[] {
  const range = document.createRange()
  return [...page.querySelectorAll(TEXT_SELECTOR)]
    .map((element) => {
      range.selectNodeContents(element)
      return range.getBoundingClientRect()
    })
    .filter(isVisible)
}

/** Returns how far to move the button so that it covers none of the areas, or undefined if there is no such position. */
export function findFreeShift(
  { left, right, top, bottom }: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
  areas: DOMRect[],
  pageBottom: number,
) {
  const isFree = (x: number, y: number) =>
    areas.every((area) => area.right < left + x || area.left > right + x || area.bottom < top + y || area.top > bottom + y)
  const sideShift = left - SIDE_SHIFT < MIN_EDGE_DISTANCE ? SIDE_SHIFT : -SIDE_SHIFT
  for (let distance = 0; distance < pageBottom; distance += SEARCH_STEP) {
    for (const y of [0 - distance, distance]) {
      if (top + y < MIN_EDGE_DISTANCE || bottom + y > pageBottom - MIN_EDGE_DISTANCE) continue
      const x = [0, sideShift].find((x) => isFree(x, y))
      if (x !== undefined) return { x, y }
    }
  }
  return undefined
}

/** Returns the style that moves a floating button to a free position, after the page has stopped scrolling or changing. */
export function useUnobstructedPosition(button: Readonly<Ref<HTMLElement | null>>) {
  const shift = ref({ x: 0, y: 0 })
  let timer = 0

  function updatePosition(): void {
    const page = button.value?.closest('.page')
    if (!button.value || !page) return
    const { left, right, top, bottom } = button.value.getBoundingClientRect()
    // Subtract the current shift, which may be in the middle of its animation.
    const { m41: x, m42: y } = new DOMMatrixReadOnly(getComputedStyle(button.value).transform)
    const originalArea = { left: left - x, right: right - x, top: top - y, bottom: bottom - y }
    const pageBottom = page.getBoundingClientRect().bottom
    const targets = getTapTargets(page, button.value)
    shift.value = findFreeShift(originalArea, [...targets, ...getTextAreas(page)], pageBottom) ??
      findFreeShift(originalArea, targets, pageBottom) ?? { x: 0, y: 0 }
  }
  function scheduleUpdate(): void {
    clearTimeout(timer)
    timer = window.setTimeout(updatePosition, 250)
  }

  /** Whether elements were added. Countdowns only change texts, and must not move the button every second. */
  const hasNewElements = (changes: MutationRecord[]) =>
    changes.some(({ addedNodes }) => [...addedNodes].some((node) => node instanceof Element))
  const observer = new MutationObserver((changes) => hasNewElements(changes) && scheduleUpdate())
  // Wait for the button, because it may appear later than the page's content.
  watch(
    button,
    (element, _, onCleanup) => {
      const page = element?.closest('.page')
      if (!page) return
      page.addEventListener('scroll', scheduleUpdate, { capture: true, passive: true })
      page.addEventListener('focusin', scheduleUpdate)
      observer.observe(page, { childList: true, subtree: true })
      scheduleUpdate()
      onCleanup(() => {
        clearTimeout(timer)
        observer.disconnect()
        page.removeEventListener('scroll', scheduleUpdate, { capture: true })
        page.removeEventListener('focusin', scheduleUpdate)
      })
    },
    { immediate: true, flush: 'post' },
  )

  /** Sets the shift to zero when a drag starts. To keep the button from jumping, first add the shift to the button's own position. */
  function resetShift(): void {
    clearTimeout(timer)
    shift.value = { x: 0, y: 0 }
  }

  return { style: computed(() => ({ transform: `translate(${shift.value.x}px, ${shift.value.y}px)` })), resetShift, scheduleUpdate }
}
