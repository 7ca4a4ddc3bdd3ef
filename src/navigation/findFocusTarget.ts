// When the focused element is removed, for instance a deleted list item, the focus moves to its neighbour. Otherwise the browser would
// send users of a screen reader or keyboard back to the top of the page.

interface FormerPosition {
  parent: Element
  /** The child of `parent` that was removed: the element that had the focus, or an ancestor of it. */
  removedChild: Element
  /** The index of the removed child. */
  index: number
}

/** Selects elements that may get the focus. Input fields are excluded, because they would open the keyboard. */
const FOCUSABLE = ':is(h2:not(:empty), h3, h4, button:enabled, a, [tabindex="0"]):not(input, textarea, [inert], [inert] *)'
const PAGE_OR_DIALOG = '.page, [role=dialog]'

/** The last elements that had the focus, the newest first. Several are needed: a dialog and the sheet below it may close together. */
let recentlyFocused: HTMLElement[] = []
const formerPositions = new WeakMap<Element, FormerPosition>()

const findFocusable = (container: Element) =>
  [container, ...container.querySelectorAll<HTMLElement>(FOCUSABLE)].find(
    (element): element is HTMLElement => element.matches(FOCUSABLE) && !!element.getClientRects().length,
  )

/** Finds the nearest element to focus: first in siblings of the same kind, then in other siblings, then further up. */
function findNeighbour({ parent, removedChild, index }: FormerPosition): HTMLElement | undefined {
  const siblings = [...parent.children]
  const byDistance = [...siblings.slice(index), ...siblings.slice(0, index).reverse()]
  const isSameKind = (sibling: Element) => sibling.className === removedChild.className
  for (const sibling of [...byDistance.filter(isSameKind), ...byDistance]) {
    const focusable = findFocusable(sibling)
    if (focusable) return focusable
  }
  const grandparent = parent.parentElement
  return grandparent && !parent.matches(PAGE_OR_DIALOG)
    ? findNeighbour({ parent: grandparent, removedChild: parent, index: [...grandparent.children].indexOf(parent) })
    : undefined
}

/** Returns the element to focus: the given one, or its nearest neighbour if it was removed. */
export function findFocusTarget(element: HTMLElement | undefined): HTMLElement | undefined {
  const formerPosition = element && formerPositions.get(element)
  if (!formerPosition || element.isConnected) return element
  const neighbour = formerPosition.parent.isConnected ? findNeighbour(formerPosition) : undefined
  // A heading can't get the focus without a tabindex.
  if (neighbour && neighbour.tabIndex < 0) neighbour.tabIndex = -1
  return neighbour
}

// ---- detecting removed elements ----

document.addEventListener('focusin', ({ target }) => {
  recentlyFocused = [target as HTMLElement, ...recentlyFocused.filter((element) => element !== target)].slice(0, 5)
})

/** The element that last lost the focus, if no other element got it. Reset by a tap elsewhere, so that the focus doesn't jump back. */
let blurredElement: EventTarget | null = null
document.addEventListener('focusout', ({ target, relatedTarget }) => (blurredElement = relatedTarget ? null : target))
document.addEventListener('click', () => (blurredElement = null), true)

function handleRemoval(element: HTMLElement, records: MutationRecord[]): void {
  const record = records.find(({ removedNodes }) => [...removedNodes].some((node) => node.contains(element)))
  // If the whole page was closed, the next page sets the focus.
  if (!(record?.target instanceof Element) || !record.target.closest(PAGE_OR_DIALOG)) return
  if (!element.isConnected) {
    const parent = record.target
    const removedChild = [...record.removedNodes].find((node) => node.contains(element)) as Element
    let previous = record.previousSibling
    while (previous && !(previous instanceof Element)) previous = previous.previousSibling
    formerPositions.set(element, { parent, removedChild, index: previous ? [...parent.children].indexOf(previous) + 1 : 0 })
  }
  // If the element is still in the document, it was only moved: then the element itself gets the focus back.
  if (element === blurredElement && document.activeElement === document.body) findFocusTarget(element)?.focus({ preventScroll: true })
}
new MutationObserver((records) => recentlyFocused.forEach((element) => handleRemoval(element, records))).observe(document.body, {
  childList: true,
  subtree: true,
})
