let height = window.innerHeight

/** The keyboard takes half of the page: the field that is typed into moves to the middle of the rest. */
export function keepFieldInSight(): void {
  window.addEventListener('resize', () => {
    const field = document.activeElement
    if (window.innerHeight < height && field?.matches('input, textarea')) field.scrollIntoView({ block: 'center' })
    height = window.innerHeight
  })
}
