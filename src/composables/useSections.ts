import { nextTick, onMounted, onScopeDispose, ref } from 'vue'
import type { Ref } from 'vue'

type Place = Ref<HTMLElement | null | undefined>

/**
 * The parts of a long page, marked with `data-section`: which one is being read, and the way to each.
 * The menu stays at the top of the screen and covers what lies there.
 */
export function useSections(root: Place, menu: Place) {
  const current = ref('')
  let scroller: Element | null | undefined

  const sections = () => [...(root.value?.querySelectorAll<HTMLElement>('[data-section]') ?? [])]
  /** Where a part begins to be read: below the menu, once that stands still. */
  const start = () => {
    if (!scroller || !menu.value) return 0
    return scroller.getBoundingClientRect().top + parseFloat(getComputedStyle(menu.value).top) + menu.value.offsetHeight
  }

  function look(): void {
    // At the end of the page the last part may be too short to reach the top.
    const atEnd = scroller && scroller.scrollTop > 0 && scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight < 2
    const line = atEnd ? Infinity : start() + 2
    const passed = sections().filter((section) => section.getBoundingClientRect().top <= line)
    current.value = passed.at(-1)?.dataset.section ?? ''
  }

  /** Without a name to the page's beginning. What is folded or left out in the same step has gone by then. */
  async function scrollTo(name = ''): Promise<void> {
    await nextTick()
    const section = sections().find(({ dataset }) => dataset.section === name)
    const offset = section ? section.getBoundingClientRect().top - start() : -Infinity
    scroller?.scrollTo({ top: Math.max(0, scroller.scrollTop + offset), behavior: 'smooth' })
  }

  onMounted(() => {
    scroller = root.value?.closest('.page__scroll')
    scroller?.addEventListener('scroll', look, { passive: true })
  })
  onScopeDispose(() => scroller?.removeEventListener('scroll', look))

  return { current, scrollTo }
}
