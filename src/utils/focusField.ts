/**
 * For a form that tells in a message what is wrong: whoever has heard or read it goes on with the field of that name, and
 * needn't look for it.
 */
export function focusField(label: string): void {
  const fields = [...document.querySelectorAll('.page--top .register-item')]
  const field = fields.find((one) => one.querySelector('.register-item__label')?.textContent.includes(label))
  field?.querySelector<HTMLElement>(':is(input, textarea, button):enabled')?.focus()
}
