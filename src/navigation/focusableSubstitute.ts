// Whoever deletes something, or sends it on to another list, goes on with its neighbour. The browser would send those who hear
// the app, or use it by keys, back to the top of everything.

interface Gap {
  parent: Element
  /** What has gone: its neighbours are like it. */
  item: Element
  /** How many stood before it. */
  place: number
}

/** Where one can go on. Not in a field: it would open the keyboard. */
const STOPS = ':is(h2:not(:empty), h3, h4, button:enabled, a, [tabindex="0"]):not(input, textarea, [inert], [inert] *)'
const SCOPES = '.page, [role=dialog]'

/** What had the focus last, the newest first. A question on top of a sheet leads back over both. */
let recent: HTMLElement[] = []
const gaps = new WeakMap<Element, Gap>()

const firstStop = (place: Element) =>
  [place, ...place.querySelectorAll<HTMLElement>(STOPS)].find(
    (one): one is HTMLElement => one.matches(STOPS) && !!one.getClientRects().length,
  )

function neighbourOf({ parent, item, place }: Gap): HTMLElement | undefined {
  const others = [...parent.children]
  const near = [...others.slice(place), ...others.slice(0, place).reverse()]
  const isAlike = (one: Element) => one.className === item.className
  for (const one of [...near.filter(isAlike), ...near]) {
    const stop = firstStop(one)
    if (stop) return stop
  }
  const above = parent.parentElement
  return above && !parent.matches(SCOPES)
    ? neighbourOf({ parent: above, item: parent, place: [...above.children].indexOf(parent) })
    : undefined
}

/** The element itself, or where one goes on without it. */
export function focusableSubstitute(element: HTMLElement | undefined): HTMLElement | undefined {
  const gap = element && gaps.get(element)
  if (!gap || element.isConnected) return element
  const stop = gap.parent.isConnected ? neighbourOf(gap) : undefined
  // A heading takes the focus only to be read out.
  if (stop && stop.tabIndex < 0) stop.tabIndex = -1
  return stop
}

// ---- what has gone ----

document.addEventListener('focusin', ({ target }) => {
  recent = [target as HTMLElement, ...recent.filter((one) => one !== target)].slice(0, 5)
})

/** What has lost the focus, and nothing else has it yet. Whoever has tapped beside it isn't called back. */
let left: EventTarget | null = null
document.addEventListener('focusout', ({ target, relatedTarget }) => (left = relatedTarget ? null : target))
document.addEventListener('click', () => (left = null), true)

function follow(one: HTMLElement, records: MutationRecord[]): void {
  const record = records.find(({ removedNodes }) => [...removedNodes].some((item) => item.contains(one)))
  // Whoever leaves a page is received by the next one.
  if (!(record?.target instanceof Element) || !record.target.closest(SCOPES)) return
  if (!one.isConnected) {
    const parent = record.target
    const item = [...record.removedNodes].find((node) => node.contains(one)) as Element
    let before = record.previousSibling
    while (before && !(before instanceof Element)) before = before.previousSibling
    gaps.set(one, { parent, item, place: before ? [...parent.children].indexOf(before) + 1 : 0 })
  }
  // What has only moved takes it back.
  if (one === left && document.activeElement === document.body) focusableSubstitute(one)?.focus({ preventScroll: true })
}
new MutationObserver((records) => recent.forEach((one) => follow(one, records))).observe(document.body, { childList: true, subtree: true })
