// Keeps a floating button off whatever can be tapped beneath it and, where there is room, off figures and states.
import { computed, ref, watch } from 'vue'
import type { Ref } from 'vue'

const TAPPABLE = 'a, button, input, textarea, [role=checkbox], [role=radio], [role=tab], [role=switch], .van-cell--clickable'
const READ = '.figure, .mark, dt, dd, p, h3, h4'
const STEP = 8
const EDGE = 8
/** Beside an arrow at the end of a row, or a mark at its beginning. */
const ASIDE = 44

/** Where taps are aimed at: a button as a whole, of a row that is one only its arrow or mark. What keys have reached is seen whole. */
function targetsOn(page: Element, self: Element): DOMRect[] {
  const isRow = (element: Element) =>
    !element.matches('.van-button, .card-button, :focus-visible') && element.clientWidth > page.clientWidth * 0.6
  return [...page.querySelectorAll(TAPPABLE)]
    .filter((element) => element !== self)
    .flatMap((element) => (isRow(element) ? [...element.querySelectorAll('.van-icon')] : [element]))
    .map((element) => element.getBoundingClientRect())
    .filter(isInSight)
}

const isInSight = ({ width, top, bottom }: DOMRect) => width && bottom > 0 && top < window.innerHeight

/** The words themselves: the line that holds them may be much wider. */
function textsOn(page: Element): DOMRect[] {
  const words = document.createRange()
  return [...page.querySelectorAll(READ)]
    .map((element) => {
      words.selectNodeContents(element)
      return words.getBoundingClientRect()
    })
    .filter(isInSight)
}

/** By how much to move a button so that it lies free; nothing where no place is. */
export function findFreeOffset(
  { left, right, top, bottom }: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
  targets: DOMRect[],
  height: number,
) {
  const isFree = (x: number, y: number) =>
    targets.every((one) => one.right < left + x || one.left > right + x || one.bottom < top + y || one.top > bottom + y)
  const aside = left - ASIDE < EDGE ? ASIDE : -ASIDE
  for (let away = 0; away < height; away += STEP) {
    for (const y of [0 - away, away]) {
      if (top + y < EDGE || bottom + y > height - EDGE) continue
      const x = [0, aside].find((x) => isFree(x, y))
      if (x !== undefined) return { x, y }
    }
  }
  return undefined
}

/** The style that moves a floating button aside once the page has come to rest. */
export function useUnobstructedPosition(button: Readonly<Ref<HTMLElement | null>>) {
  const shift = ref({ x: 0, y: 0 })
  let timer = 0

  function settle(): void {
    const page = button.value?.closest('.page')
    if (!button.value || !page) return
    const { left, right, top, bottom } = button.value.getBoundingClientRect()
    // The button may be moving just now.
    const { m41: x, m42: y } = new DOMMatrixReadOnly(getComputedStyle(button.value).transform)
    const own = { left: left - x, right: right - x, top: top - y, bottom: bottom - y }
    const height = page.getBoundingClientRect().bottom
    const targets = targetsOn(page, button.value)
    shift.value = findFreeOffset(own, [...targets, ...textsOn(page)], height) ?? findFreeOffset(own, targets, height) ?? { x: 0, y: 0 }
  }
  function scheduleUpdate(): void {
    clearTimeout(timer)
    timer = window.setTimeout(settle, 250)
  }

  /** Running seconds change texts only. */
  const grows = (changes: MutationRecord[]) => changes.some(({ addedNodes }) => [...addedNodes].some((node) => node instanceof Element))
  const content = new MutationObserver((changes) => grows(changes) && scheduleUpdate())
  // Some buttons come later than what they float over.
  watch(
    button,
    (element, _, onCleanup) => {
      const page = element?.closest('.page')
      if (!page) return
      page.addEventListener('scroll', scheduleUpdate, { capture: true, passive: true })
      page.addEventListener('focusin', scheduleUpdate)
      content.observe(page, { childList: true, subtree: true })
      scheduleUpdate()
      onCleanup(() => {
        clearTimeout(timer)
        content.disconnect()
        page.removeEventListener('scroll', scheduleUpdate, { capture: true })
        page.removeEventListener('focusin', scheduleUpdate)
      })
    },
    { immediate: true, flush: 'post' },
  )

  /** Where it stands now is its own place from here on: it must not jump back while a tap still speaks to it. */
  function resetOffset(): void {
    clearTimeout(timer)
    shift.value = { x: 0, y: 0 }
  }

  return { style: computed(() => ({ transform: `translate(${shift.value.x}px, ${shift.value.y}px)` })), resetOffset, scheduleUpdate }
}
