import type { DirectiveBinding } from 'vue'
import { announce } from './feedback'

/** Until a text that changes is read out: each key that is typed may change it. */
const REST = 700

const told = new WeakMap<Element, string>()
const resting = new WeakMap<Element, ReturnType<typeof setTimeout>>()
/** What comes together is read out together. */
const together = new Set<string>()

/**
 * `v-announce` on a text that comes by itself: it is read out once, when it comes and when it has changed. (A live region that
 * comes together with its text stays silent.) Nothing is heard of what lies behind something else, nor with `v-announce="false"`.
 */
export const vAnnounce = {
  mounted: tell,
  updated(element: HTMLElement, binding: DirectiveBinding<boolean | undefined>) {
    clearTimeout(resting.get(element))
    resting.set(element, setTimeout(tell, REST, element, binding))
  },
}

function tell(element: HTMLElement, { value }: DirectiveBinding<boolean | undefined>): void {
  const text = (element.innerText ?? element.textContent).trim()
  if (told.get(element) === text || !element.isConnected || element.closest('[inert]')) return
  told.set(element, text)
  if (!text || value === false) return
  if (!together.size) queueMicrotask(speak)
  together.add(text)
}

function speak(): void {
  announce([...together].join('，'))
  together.clear()
}
