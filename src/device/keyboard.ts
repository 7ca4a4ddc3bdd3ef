let previousWindowHeight = window.innerHeight

/** When the on-screen keyboard opens and the page shrinks, scrolls the focused field to the middle. */
export function keepFocusedFieldVisible(): void {
  window.addEventListener('resize', () => {
    const field = document.activeElement
    if (window.innerHeight < previousWindowHeight && field?.matches('input, textarea')) field.scrollIntoView({ block: 'center' })
    previousWindowHeight = window.innerHeight
  })
}

/** By how many options each arrow key moves in a list. */
const arrowKeySteps = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 } as Record<string, number | undefined>

/** Vant's rows, checkboxes, tabs and pickers only react to touch. This makes Enter, Space and the arrow keys work with them. */
export function enableKeyboardControl(): void {
  document.addEventListener('keydown', (event) => {
    const { target, key } = event
    if (!(target instanceof HTMLElement) || event.defaultPrevented) return
    const role = target.getAttribute('role') ?? ''
    if (arrowKeySteps[key] && ['tab', 'option', 'radio'].includes(role)) {
      const group = target.closest('[role=radiogroup]') ?? target.parentElement!
      const options = [...group.querySelectorAll<HTMLElement>(`[role=${role}]`)]
      const nextOption = options[options.indexOf(target) + arrowKeySteps[key]]
      // Many lists of radio buttons close on selection, so the arrow keys only move the focus, and Enter selects.
      if (role !== 'radio') nextOption?.click()
      nextOption?.focus({ preventScroll: role === 'option' })
    } else if (!['Enter', ' '].includes(key) || !role || target.matches('button, a, input, textarea, [role=dialog]')) return
    else target.click()
    event.preventDefault()
  })
}
