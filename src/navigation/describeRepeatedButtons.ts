// A list has the same button on each of its cards. Whoever comes to one by keys, and hears it, hears as well to what it belongs.

const told = document.createElement('p')
told.id = 'which-one'
told.hidden = true

const nameOf = (button: Element) => button.getAttribute('aria-label') ?? button.textContent.trim()
/** Of contracts, receipts and whatever else has one. */
const NUMBER = /[A-Z]{2,4}-?\d{4}[\d-]{4,}/
/** In characters, for a card without a number. */
const ENOUGH = 60

/** What tells a card from the others: its heading and its number, or else how it begins. */
function wordsOf(card: HTMLElement): string {
  const heading = card.querySelector<HTMLElement>('h2, h3, h4')
  const title = heading?.innerText.trim() || heading?.querySelector('img')?.alt || ''
  const text = card.innerText.replace(/\s+/g, ' ').trim()
  const number = NUMBER.exec(text)?.[0]
  if (number) return title.includes(number) ? title : `${title} ${number}`.trim()
  const words = text.slice(Math.max(0, text.indexOf(title)))
  // No figure is cut in two.
  return words.length > ENOUGH ? words.slice(0, ENOUGH).replace(/ \S*$/, '') : words
}

/** Some contracts have a list of their own. */
function cardOf(button: Element): string {
  const card = button.closest<HTMLElement>('article, .card, li')
  const around = card?.matches('li') && card.closest<HTMLElement>('article')
  return [around, card]
    .map((one) => (one ? wordsOf(one) : ''))
    .filter(Boolean)
    .join('，')
}

document.addEventListener('focusin', ({ target }) => {
  const button = target as Element
  if (!button.matches('.page button:focus-visible:not([aria-describedby])')) return
  const name = nameOf(button)
  const others = [...button.closest('.page')!.querySelectorAll('button')].filter((other) => other !== button && nameOf(other) === name)
  told.textContent = others.length ? cardOf(button) : ''
  if (!told.textContent) return
  document.body.append(told)
  button.setAttribute('aria-describedby', told.id)
  button.addEventListener('blur', () => button.removeAttribute('aria-describedby'), { once: true })
})
