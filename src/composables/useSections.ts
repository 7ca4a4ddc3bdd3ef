import { nextTick, onMounted, onScopeDispose, ref } from 'vue'
import type { Ref } from 'vue'

type ElementRef = Ref<HTMLElement | null | undefined>

/**
 * For a long page with a menu that leads to its sections, which are the elements with `data-section`. `currentSection` is the name of the
 * section that the user is reading. The menu is sticky, so it covers the top of the scrolled content.
 */
export function useSections(root: ElementRef, menu: ElementRef) {
  const currentSection = ref('')
  let scroller: Element | null | undefined

  const sections = () => [...(root.value?.querySelectorAll<HTMLElement>('[data-section]') ?? [])]
  /** The bottom edge of the menu when it sticks to the top of the screen. The section just below this edge is the current one. */
  const getMenuBottom = () => {
    if (!scroller || !menu.value) return 0
    return scroller.getBoundingClientRect().top + parseFloat(getComputedStyle(menu.value).top) + menu.value.offsetHeight
  }

  function updateCurrent(): void {
    // At the end of the page, the last section is the current one, even if it is too short to reach the menu.
    const isAtEnd = scroller && scroller.scrollTop > 0 && scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight < 2
    const menuLine = isAtEnd ? Infinity : getMenuBottom() + 2
    const sectionsAboveLine = sections().filter((section) => section.getBoundingClientRect().top <= menuLine)
    currentSection.value = sectionsAboveLine.at(-1)?.dataset.section ?? ''
  }

  /** Scrolls to the section with this name, or to the top if there is none. */
  async function scrollToSection(name = ''): Promise<void> {
    // Wait until Vue has updated the page, because the user's tap may also have collapsed other content.
    await nextTick()
    const section = sections().find(({ dataset }) => dataset.section === name)
    const offset = section ? section.getBoundingClientRect().top - getMenuBottom() : -Infinity
    scroller?.scrollTo({ top: Math.max(0, scroller.scrollTop + offset), behavior: 'smooth' })
  }

  onMounted(() => {
    scroller = root.value?.closest('.page__scroll')
    scroller?.addEventListener('scroll', updateCurrent, { passive: true })
  })
  onScopeDispose(() => scroller?.removeEventListener('scroll', updateCurrent))

  return { currentSection, scrollToSection }
}
