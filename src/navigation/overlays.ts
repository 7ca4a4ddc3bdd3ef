// What lies over a page: sheets, dialogs, pictures. While one is open it has the focus and the page behind is out of reach;
// the way back closes it first. Vant opens them all over a mask, by which they are found.
import { focusableSubstitute } from './focusableSubstitute'

const isClosed = (overlay: HTMLElement) => overlay.style.display === 'none' || overlay.className.includes('-leave-active')

/** While a page slides over another one, the sheet from which it was opened is still to be seen. */
const isBelow = (overlay: HTMLElement) => !!overlay.closest('.page:not(.page--top)')

const topOverlay = () =>
  [...document.querySelectorAll<HTMLElement>('.van-overlay')]
    .filter((overlay) => !isClosed(overlay) && !isBelow(overlay) && overlay.getClientRects().length)
    .sort((one, other) => Number(one.style.zIndex) - Number(other.style.zIndex))
    .at(-1)

/** What a mask belongs to follows it, or lies in it. */
const popupOver = (overlay?: HTMLElement) => (overlay?.firstElementChild ?? overlay?.nextElementSibling) as HTMLElement | null | undefined
const maskOf = (popup: HTMLElement) => popup.closest<HTMLElement>('.van-overlay') ?? (popup.previousElementSibling as HTMLElement)

export const hasOverlay = (): boolean => !!topOverlay()

/**
 * Closes what lies on top by its mark to close it, a tap beside it, or a no. What has to be answered stays.
 * False when there is nothing.
 */
export function closeOverlay(): boolean {
  const overlay = topOverlay()
  const popup = popupOver(overlay)
  const mark = popup?.querySelector<HTMLElement>('[aria-label="关闭"], .bottom-sheet > header > button')
  if (mark) mark.click()
  else {
    overlay?.click()
    popup?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  }
  return !!overlay
}

// ---- the focus ----

const openListeners = new Set<() => void>()
export const onOverlayOpen = (listener: () => void): unknown => openListeners.add(listener)

let current: HTMLElement | undefined
/** What was put out of reach for the sake of it. */
let behind: HTMLElement[] = []
/** Where the focus was before. */
const openers = new WeakMap<Element, HTMLElement>()

/** Follows what has opened, closed or come back into sight. */
export function updateOverlays(): void {
  const overlay = topOverlay()
  const popup = popupOver(overlay)
  const before = current
  current = popup ?? undefined
  for (const element of behind) element.inert = false
  behind = overlay && popup ? elementsAround(overlay, popup) : []
  for (const element of behind) element.inert = true
  if (before && before !== popup) leave(before)
  if (popup && popup !== before) enter(popup)
  if (popup) changes.observe(document.body, { childList: true, attributeFilter: ['class'], subtree: true })
  else changes.disconnect()
}

function enter(popup: HTMLElement): void {
  nameIt(popup)
  tidyRoles(popup)
  if (!popup.contains(document.activeElement)) popup.focus({ preventScroll: true })
  for (const listener of openListeners) listener()
}

function leave(popup: HTMLElement): void {
  // Another one may lie over it now, or another page.
  if (popup.isConnected && !isClosed(maskOf(popup))) return
  const { activeElement } = document
  // Whoever has gone on to another page, or to another sheet, stays there.
  if (activeElement === document.body || popup.contains(activeElement))
    focusableSubstitute(openers.get(popup))?.focus({ preventScroll: true })
  openers.delete(popup)
}

const namedHere = new WeakSet<Element>()
/** In characters: what is longer is read at leisure, not called out. */
const LONG = 200
let textCount = 0

/**
 * It is called by its title, and described by its text; without a title the text is its name. Vant names its dialogs
 * by a text where an element's id belongs, or not at all.
 */
function nameIt(popup: HTMLElement): void {
  popup.setAttribute('aria-modal', 'true')
  const title = popup.querySelector<HTMLElement>('.van-dialog__header, .van-action-sheet__header, h2')
  const texts = textsOf(popup)
  if (!popup.hasAttribute('aria-label') || namedHere.has(popup)) {
    namedHere.add(popup)
    popup.removeAttribute('aria-labelledby')
    popup.setAttribute('aria-label', wordsOf(title ? [title] : texts) || '请选择')
  }
  // A name that says more than the title has said it all.
  const tells = title && wordsOf([title]).includes(popup.getAttribute('aria-label')!) && wordsOf(texts).length <= LONG
  popup.setAttribute('aria-describedby', tells ? texts.map((text) => (text.id ||= `text-${++textCount}`)).join(' ') : '')
}

/** Paragraphs don't run into one another. */
const wordsOf = (texts: HTMLElement[]) => texts.map((text) => (text.innerText ?? text.textContent).trim().replace(/\s+/g, ' ')).join(' ')

/** Where there are fields, and in sheets, only the sentences: the rest speaks for itself. */
function textsOf(popup: HTMLElement): HTMLElement[] {
  const question = popup.querySelector('.van-dialog__content')
  if (question && !question.querySelector('input, textarea')) return [...question.querySelectorAll<HTMLElement>(':scope > :not(button)')]
  return [...popup.querySelectorAll<HTMLElement>(':scope > p, :scope > div > p, .common-modal > p')]
}

/** Vant calls the mask a button without a name, and every line of its wheels a button, also the chosen one. */
function tidyRoles(popup: HTMLElement): void {
  popup.previousElementSibling?.removeAttribute('role')
  popup.previousElementSibling?.removeAttribute('tabindex')
  for (const wheel of popup.querySelectorAll('.van-picker-column__wrapper')) {
    wheel.setAttribute('role', 'listbox')
    wheel.setAttribute('aria-label', wheel.closest('section')?.getAttribute('aria-label') ?? popup.getAttribute('aria-label')!)
    for (const line of wheel.querySelectorAll<HTMLElement>('li')) {
      const chosen = line.classList.contains('van-picker-column__item--selected')
      line.setAttribute('role', 'option')
      line.setAttribute('aria-selected', String(chosen))
      line.tabIndex = chosen ? 0 : -1
    }
  }
}

function elementsAround(overlay: Element, popup: Element): HTMLElement[] {
  const others: HTMLElement[] = []
  for (let inner = popup; inner !== document.body && inner.parentElement; inner = inner.parentElement) {
    for (const other of inner.parentElement.children) {
      if (other instanceof HTMLElement && other !== inner && other !== overlay && !other.inert && other.getAttribute('role') !== 'status')
        others.push(other)
    }
  }
  return others
}

document.addEventListener('focusin', ({ target, relatedTarget }) => {
  const popup = (target as Element).closest<HTMLElement>('[role=dialog]')
  // A dialog that gets the focus is read out, and may still carry the name of the question before.
  if (popup && popup === target) nameIt(popup)
  if (popup && relatedTarget instanceof HTMLElement && !popup.contains(relatedTarget) && !openers.has(popup))
    openers.set(popup, relatedTarget)
})

document.addEventListener(
  'keydown',
  (event) => {
    // The way back sends such a key itself, to those who listen for it.
    if (event.key === 'Escape' && event.isTrusted && closeOverlay()) event.stopPropagation()
    // Vant would take it for a yes, also while the key that has opened the question is still held.
    if (event.key === 'Enter' && (event.target as Element).matches('[role=dialog]')) event.stopPropagation()
  },
  true,
)

// Every mask fades in and out; one whose page goes is simply gone.
document.addEventListener('animationstart', ({ target }) => {
  if ((target as Element).classList.contains('van-overlay')) updateOverlays()
})
// A phone that is busy may leave out the fading.
const changes = new MutationObserver(() => {
  if (current?.isConnected && !isClosed(maskOf(current))) tidyRoles(current)
  else updateOverlays()
})
