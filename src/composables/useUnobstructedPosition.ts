// Moves a floating button so that it covers neither the title bar nor controls and, if possible, no texts.
import { computed, ref, watch } from 'vue'
import type { Ref } from 'vue'

const TAPPABLE_SELECTOR = 'a, button, input, textarea, [role=checkbox], [role=radio], [role=tab], [role=switch], .van-cell--clickable'
// The following distances are in pixels.
const SEARCH_STEP = 8
const MIN_EDGE_DISTANCE = 8

type Area = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>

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
function getTextAreas(page: Element, floatingButton: Element): DOMRect[] {
  const areas: DOMRect[] = []
  const range = document.createRange()
  const texts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    if (floatingButton.contains(texts.currentNode)) continue
    range.selectNodeContents(texts.currentNode)
    areas.push(range.getBoundingClientRect())
  }
  return areas.filter(isVisible)
}

/** Returns the distances by which the button can move along one axis, in steps. */
function getSteps(min: number, max: number): number[] {
  // Round, because the position of a button at the edge can differ from it by a fraction of a pixel.
  const first = Math.ceil(Math.round(min + MIN_EDGE_DISTANCE) / SEARCH_STEP)
  const last = Math.floor(Math.round(max - MIN_EDGE_DISTANCE) / SEARCH_STEP)
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => (first + index) * SEARCH_STEP)
}

/** Returns the shortest move within `space` after which the button covers none of the areas, or undefined if there is none. */
export function findFreeShift(button: Area, areas: Area[], space: Area) {
  const isFree = (x: number, y: number) =>
    areas.every(
      ({ left, right, top, bottom }) =>
        right < button.left + x || left > button.right + x || bottom < button.top + y || top > button.bottom + y,
    )
  let nearest: { x: number; y: number } | undefined
  for (const y of getSteps(space.top - button.top, space.bottom - button.bottom)) {
    for (const x of getSteps(space.left - button.left, space.right - button.right)) {
      if ((!nearest || Math.hypot(x, y) < Math.hypot(nearest.x, nearest.y)) && isFree(x, y)) nearest = { x, y }
    }
  }
  return nearest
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
    const pageArea = page.getBoundingClientRect()
    const titleBarBottom = page.querySelector('.page-bar')?.getBoundingClientRect().bottom
    const space = { left: pageArea.left, right: pageArea.right, top: titleBarBottom ?? pageArea.top, bottom: pageArea.bottom }
    const targets = getTapTargets(page, button.value)
    shift.value = findFreeShift(originalArea, [...targets, ...getTextAreas(page, button.value)], space) ??
      findFreeShift(originalArea, targets, space) ?? { x: 0, y: 0 }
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
