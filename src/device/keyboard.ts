let height = window.innerHeight

/** The keyboard takes half of the page: the field that is typed into moves to the middle of the rest. */
export function keepFocusedFieldVisible(): void {
  window.addEventListener('resize', () => {
    const field = document.activeElement
    if (window.innerHeight < height && field?.matches('input, textarea')) field.scrollIntoView({ block: 'center' })
    height = window.innerHeight
  })
}

const next = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 } as Record<string, number | undefined>

/** Vant draws rows, ticks, tabs and wheels that answer to a finger only. Keys do with them what they do everywhere. */
export function enableKeyboardControl(): void {
  document.addEventListener('keydown', (event) => {
    const { target, key } = event
    if (!(target instanceof HTMLElement) || event.defaultPrevented) return
    const role = target.getAttribute('role') ?? ''
    if (next[key] && ['tab', 'option', 'radio'].includes(role)) {
      const group = target.closest('[role=radiogroup]') ?? target.parentElement!
      const siblings = [...group.querySelectorAll<HTMLElement>(`[role=${role}]`)]
      const other = siblings[siblings.indexOf(target) + next[key]]
      // Many short lists close with the answer, which is given with Enter.
      if (role !== 'radio') other?.click()
      other?.focus({ preventScroll: role === 'option' })
    } else if (!['Enter', ' '].includes(key) || !role || target.matches('button, a, input, textarea, [role=dialog]')) return
    else target.click()
    event.preventDefault()
  })
}
