// A list has the same button on each of its cards. When a button gets the keyboard focus, screen readers also read which card it
// belongs to.

const description = document.createElement('p')
description.id = 'button-card'
description.hidden = true

const getLabel = (button: Element) => button.getAttribute('aria-label') ?? button.textContent.trim()
/** The number of a contract, receipt or other record. */
const RECORD_NUMBER = /[A-Z]{2,4}-?\d{4}[\d-]{4,}/
/** In characters. Limits the text of a card that has no record number. */
const MAX_DESCRIPTION_LENGTH = 60

/** Returns what distinguishes a card from the others: its heading and number, or the beginning of its text. */
function describeCard(card: HTMLElement): string {
  const heading = card.querySelector<HTMLElement>('h2, h3, h4')
  const title = heading?.innerText.trim() || heading?.querySelector('img')?.alt || ''
  const text = card.innerText.replace(/\s+/g, ' ').trim()
  const number = RECORD_NUMBER.exec(text)?.[0]
  if (number) return title.includes(number) ? title : `${title} ${number}`.trim()
  const textFromTitle = text.slice(Math.max(0, text.indexOf(title)))
  // Cut at a space, so that no number is cut in two.
  return textFromTitle.length > MAX_DESCRIPTION_LENGTH ? textFromTitle.slice(0, MAX_DESCRIPTION_LENGTH).replace(/ \S*$/, '') : textFromTitle
}

/** Describes the card of a button. If the card is an item of a list within another card, both are described. */
function describeCardOf(button: Element): string {
  const card = button.closest<HTMLElement>('article, .card, li')
  const outerCard = card?.matches('li') && card.closest<HTMLElement>('article')
  return [outerCard, card]
    .map((element) => (element ? describeCard(element) : ''))
    .filter(Boolean)
    .join('，')
}

document.addEventListener('focusin', ({ target }) => {
  const button = target as Element
  if (!button.matches('.page button:focus-visible:not([aria-describedby])')) return
  const label = getLabel(button)
  const sameButtons = [...button.closest('.page')!.querySelectorAll('button')].filter(
    (other) => other !== button && getLabel(other) === label,
  )
  description.textContent = sameButtons.length ? describeCardOf(button) : ''
  if (!description.textContent) return
  document.body.append(description)
  button.setAttribute('aria-describedby', description.id)
  button.addEventListener('blur', () => button.removeAttribute('aria-describedby'), { once: true })
})
