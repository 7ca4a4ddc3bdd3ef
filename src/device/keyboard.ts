let previousHeight = window.innerHeight

/** When the on-screen keyboard opens and the page shrinks, scrolls the focused field to the middle. */
export function keepFocusedFieldVisible(): void {
  window.addEventListener('resize', () => {
    const field = document.activeElement
    if (window.innerHeight < previousHeight && field?.matches('input, textarea')) field.scrollIntoView({ block: 'center' })
    previousHeight = window.innerHeight
  })
}

/** How far an arrow key moves in a list of options. */
const steps = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 } as Record<string, number | undefined>

/** Vant's rows, checkboxes, tabs and pickers only react to touch. This makes Enter, Space and the arrow keys work with them. */
export function enableKeyboardControl(): void {
  document.addEventListener('keydown', (event) => {
    const { target, key } = event
    if (!(target instanceof HTMLElement) || event.defaultPrevented) return
    const role = target.getAttribute('role') ?? ''
    if (steps[key] && ['tab', 'option', 'radio'].includes(role)) {
      const group = target.closest('[role=radiogroup]') ?? target.parentElement!
      const siblings = [...group.querySelectorAll<HTMLElement>(`[role=${role}]`)]
      const nextSibling = siblings[siblings.indexOf(target) + steps[key]]
      // Many lists of radio buttons close on selection, so the arrow keys only move the focus, and Enter selects.
      if (role !== 'radio') nextSibling?.click()
      nextSibling?.focus({ preventScroll: role === 'option' })
    } else if (!['Enter', ' '].includes(key) || !role || target.matches('button, a, input, textarea, [role=dialog]')) return
    else target.click()
    event.preventDefault()
  })
}
