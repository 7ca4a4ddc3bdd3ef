/** Focuses the form field whose label contains this text, so that the user can correct it right after the error message. */
export function focusField(label: string): void {
  const items = [...document.querySelectorAll('.page--top .form-row')]
  const item = items.find((item) => item.querySelector('.form-row__label')?.textContent.includes(label))
  item?.querySelector<HTMLElement>(':is(input, textarea, button):enabled')?.focus()
}
