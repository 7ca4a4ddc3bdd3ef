import type { DirectiveBinding } from 'vue'
import { announce } from './feedback'

/** Milliseconds without a further change before a changed text is read out. Otherwise each key press could cause an announcement. */
const QUIET_TIME = 700

const announcedTexts = new WeakMap<Element, string>()
const timers = new WeakMap<Element, ReturnType<typeof setTimeout>>()
/** Texts that appear at the same time are read out in one announcement. */
const pendingTexts = new Set<string>()

/**
 * `v-announce` makes screen readers read out an element's text when it appears and when it changes. An `aria-live` element can't do this:
 * it stays silent if it appears with its text. Elements on covered pages aren't read out, nor those with `v-announce="false"`.
 */
export const vAnnounce = {
  mounted: queueAnnouncement,
  updated(element: HTMLElement, binding: DirectiveBinding<boolean | undefined>) {
    clearTimeout(timers.get(element))
    timers.set(element, setTimeout(queueAnnouncement, QUIET_TIME, element, binding))
  },
}

function queueAnnouncement(element: HTMLElement, { value }: DirectiveBinding<boolean | undefined>): void {
  const text = (element.innerText ?? element.textContent).trim()
  if (announcedTexts.get(element) === text || !element.isConnected || element.closest('[inert]')) return
  announcedTexts.set(element, text)
  if (!text || value === false) return
  if (!pendingTexts.size) queueMicrotask(announceTexts)
  pendingTexts.add(text)
}

function announceTexts(): void {
  announce([...pendingTexts].join('，'))
  pendingTexts.clear()
}
