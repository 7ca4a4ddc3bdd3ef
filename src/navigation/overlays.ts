// Overlays of a page: sheets, dialogs, enlarged pictures. While one is open it has the focus, the page behind it is inert, and going
// back closes it first. Vant shows each popup with a mask (`.van-overlay`), by which this file finds them.
import { findFocusTarget } from './findFocusTarget'

const isClosed = (mask: HTMLElement) => mask.style.display === 'none' || mask.className.includes('-leave-active')

/** While a new page slides in, the sheet from which it was opened is still visible on the previous page. */
const isOnPreviousPage = (mask: HTMLElement) => !!mask.closest('.page:not(.page--top)')

const findTopMask = () =>
  [...document.querySelectorAll<HTMLElement>('.van-overlay')]
    .filter((mask) => !isClosed(mask) && !isOnPreviousPage(mask) && mask.getClientRects().length)
    .sort((a, b) => Number(a.style.zIndex) - Number(b.style.zIndex))
    .at(-1)

/** Vant puts a popup inside its mask or directly after it. */
const getPopup = (mask?: HTMLElement) => (mask?.firstElementChild ?? mask?.nextElementSibling) as HTMLElement | null | undefined
const getMask = (popup: HTMLElement) => popup.closest<HTMLElement>('.van-overlay') ?? (popup.previousElementSibling as HTMLElement)

export const hasOverlay = (): boolean => !!findTopMask()

/**
 * Closes the top popup like the user would: with its close button, a tap on the mask, or Escape. A dialog that needs an answer
 * ignores these and stays. Returns false if no popup is open.
 */
export function closeOverlay(): boolean {
  const mask = findTopMask()
  const popup = getPopup(mask)
  const closeButton = popup?.querySelector<HTMLElement>('[aria-label="关闭"], .bottom-sheet > header > button')
  if (closeButton) closeButton.click()
  else {
    mask?.click()
    popup?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  }
  return !!mask
}

// ---- focus ----

const openListeners = new Set<() => void>()
export const onOverlayOpen = (listener: () => void): unknown => openListeners.add(listener)

let currentPopup: HTMLElement | undefined
/** The elements that are inert while the popup is open. */
let inertElements: HTMLElement[] = []
/** For each popup, the element that had the focus when it opened. That element gets the focus back. */
const openers = new WeakMap<Element, HTMLElement>()

/** Moves the focus and updates the inert elements after a popup has opened, closed or reappeared. */
export function updateOverlays(): void {
  const mask = findTopMask()
  const popup = getPopup(mask)
  const previousPopup = currentPopup
  currentPopup = popup ?? undefined
  for (const element of inertElements) element.inert = false
  inertElements = mask && popup ? findElementsAround(mask, popup) : []
  for (const element of inertElements) element.inert = true
  if (previousPopup && previousPopup !== popup) handleClosed(previousPopup)
  if (popup && popup !== previousPopup) handleOpened(popup)
  if (popup) domObserver.observe(document.body, { childList: true, attributeFilter: ['class'], subtree: true })
  else domObserver.disconnect()
}

function handleOpened(popup: HTMLElement): void {
  setNameAndDescription(popup)
  fixRoles(popup)
  if (!popup.contains(document.activeElement)) popup.focus({ preventScroll: true })
  for (const listener of openListeners) listener()
}

function handleClosed(popup: HTMLElement): void {
  // The popup may still be open below another popup or page.
  if (popup.isConnected && !isClosed(getMask(popup))) return
  const { activeElement } = document
  // Don't take the focus from another page or popup.
  if (activeElement === document.body || popup.contains(activeElement)) findFocusTarget(openers.get(popup))?.focus({ preventScroll: true })
  openers.delete(popup)
}

/** Popups that got their accessible name from this file, not from their component. */
const namedPopups = new WeakSet<Element>()
/** In characters. A longer text isn't announced when the popup opens; the user can read it in the popup. */
const MAX_DESCRIPTION_LENGTH = 200
let lastTextId = 0

/**
 * Gives a popup its title as accessible name and its text as description. Without a title the text is the name. Vant sets
 * `aria-labelledby` to a text instead of an id, or sets no name.
 */
function setNameAndDescription(popup: HTMLElement): void {
  popup.setAttribute('aria-modal', 'true')
  const title = popup.querySelector<HTMLElement>('.van-dialog__header, .van-action-sheet__header, h2')
  const texts = findTexts(popup)
  if (!popup.hasAttribute('aria-label') || namedPopups.has(popup)) {
    namedPopups.add(popup)
    popup.removeAttribute('aria-labelledby')
    popup.setAttribute('aria-label', joinTexts(title ? [title] : texts) || '请选择')
  }
  // A component may set its own `aria-label` that says more than the title. Then the popup needs no description.
  const needsDescription =
    title && joinTexts([title]).includes(popup.getAttribute('aria-label')!) && joinTexts(texts).length <= MAX_DESCRIPTION_LENGTH
  popup.setAttribute('aria-describedby', needsDescription ? texts.map((text) => (text.id ||= `text-${++lastTextId}`)).join(' ') : '')
}

const joinTexts = (elements: HTMLElement[]) =>
  elements.map((element) => (element.innerText ?? element.textContent).trim().replace(/\s+/g, ' ')).join(' ')

/** Returns the elements with a popup's text. In sheets and in dialogs with fields, these are only the paragraphs. */
function findTexts(popup: HTMLElement): HTMLElement[] {
  const dialogContent = popup.querySelector('.van-dialog__content')
  if (dialogContent && !dialogContent.querySelector('input, textarea'))
    return [...dialogContent.querySelectorAll<HTMLElement>(':scope > :not(button)')]
  return [...popup.querySelectorAll<HTMLElement>(':scope > p, :scope > div > p, .common-modal > p')]
}

/** Vant gives the mask and each option of a picker the role of a button. The mask needs none, and a picker is a listbox. */
function fixRoles(popup: HTMLElement): void {
  popup.previousElementSibling?.removeAttribute('role')
  popup.previousElementSibling?.removeAttribute('tabindex')
  for (const column of popup.querySelectorAll('.van-picker-column__wrapper')) {
    column.setAttribute('role', 'listbox')
    column.setAttribute('aria-label', column.closest('section')?.getAttribute('aria-label') ?? popup.getAttribute('aria-label')!)
    for (const option of column.querySelectorAll<HTMLElement>('li')) {
      const isSelected = option.classList.contains('van-picker-column__item--selected')
      option.setAttribute('role', 'option')
      option.setAttribute('aria-selected', String(isSelected))
      option.tabIndex = isSelected ? 0 : -1
    }
  }
}

/** Returns everything outside the popup, except its mask and the status messages. */
function findElementsAround(mask: Element, popup: Element): HTMLElement[] {
  const outside: HTMLElement[] = []
  for (let element = popup; element !== document.body && element.parentElement; element = element.parentElement) {
    for (const sibling of element.parentElement.children) {
      if (
        sibling instanceof HTMLElement &&
        sibling !== element &&
        sibling !== mask &&
        !sibling.inert &&
        sibling.getAttribute('role') !== 'status'
      )
        outside.push(sibling)
    }
  }
  return outside
}

document.addEventListener('focusin', ({ target, relatedTarget }) => {
  const popup = (target as Element).closest<HTMLElement>('[role=dialog]')
  // Screen readers read a dialog when it gets the focus. Vant reuses its dialog, so its name may be that of the previous question.
  if (popup && popup === target) setNameAndDescription(popup)
  if (popup && relatedTarget instanceof HTMLElement && !popup.contains(relatedTarget) && !openers.has(popup))
    openers.set(popup, relatedTarget)
})

document.addEventListener(
  'keydown',
  (event) => {
    // React only to real key presses (`isTrusted`), not to the Escape events that `closeOverlay` dispatches.
    if (event.key === 'Escape' && event.isTrusted && closeOverlay()) event.stopPropagation()
    // Vant confirms a dialog on Enter, even while the user still holds the key that opened the dialog.
    if (event.key === 'Enter' && (event.target as Element).matches('[role=dialog]')) event.stopPropagation()
  },
  true,
)

// Every mask fades in and out, so its animation shows that a popup opens or closes.
document.addEventListener('animationstart', ({ target }) => {
  if ((target as Element).classList.contains('van-overlay')) updateOverlays()
})
// Catches masks that disappear without an animation: their page was closed, or the phone is busy.
const domObserver = new MutationObserver(() => {
  if (currentPopup?.isConnected && !isClosed(getMask(currentPopup))) fixRoles(currentPopup)
  else updateOverlays()
})
