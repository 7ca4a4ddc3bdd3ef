// Short answers to the user: toasts, the loading mark, dialogs.
import { watch } from 'vue'
import { onOverlayOpen, topPage } from '@/navigation'
import '@/styles/feedback.css'
import type { DialogTexts } from './dialog'

/**
 * Screen readers read out what appears in these two: in `heard` the messages that are seen as well, in `word` those for listeners
 * only. They have to be on the page before their first text.
 */
const heard = document.createElement('div')
const word = document.createElement('p')
word.className = 'unseen'
for (const place of [heard, word]) place.setAttribute('role', 'status')
// A message that still stands isn't read again with each wait beside it.
heard.setAttribute('aria-atomic', 'false')
document.body.append(heard, word)

function show(element: HTMLElement): void {
  if (!heard.isConnected) document.body.append(heard, word)
  if (!element.isConnected) heard.append(element)
}

let wordTimer: ReturnType<typeof setTimeout> | undefined

/** Tells whoever hears the app instead of seeing it what has changed by itself. */
export function announce(text: string): void {
  clearTimeout(wordTimer)
  word.textContent = text
  wordTimer = setTimeout(() => word.replaceChildren(), 5000)
}

const toastElement = document.createElement('div')
let toastTimer: ReturnType<typeof setTimeout> | undefined
let toastLasts = 0
let toastShownAt = 0

/** What went wrong stays until the next tap: whoever has put the phone down while it was tried finds it there. */
export const UNTIL_NEXT_TAP = 3_600_000

/** Its time begins when somebody can read it: not in a pocket. */
function countToast(): void {
  clearTimeout(toastTimer)
  toastShownAt = Date.now()
  if (!document.hidden) toastTimer = setTimeout(() => toastElement.remove(), toastLasts)
}
document.addEventListener('visibilitychange', countToast)

/** A short message at the top of the screen, where it covers neither fields nor buttons. Some refusals come without one and still have to be told. */
export function toast(text?: string | null, duration = 2500, kind: 'text' | 'success' = 'text'): void {
  text ??= '没有成功，请稍后再试'
  if (!text) return
  toastElement.className = `toast toast--${kind}`
  toastElement.textContent = text
  // Long messages stay long enough to be read.
  toastLasts = Math.max(duration, text.length * 90)
  countToast()
  show(toastElement)
}

export const isToastShown = () => toastElement.isConnected

/** A message that the same tap has caused stays. */
function endToast(): void {
  if (Date.now() - toastShownAt > 300) toastElement.remove()
}
/** A success may come while the user is doing something else, so it stays long enough to be read. */
function endToastAtTap(): void {
  if (!toastElement.classList.contains('toast--success') || Date.now() - toastShownAt > 2000) endToast()
}
// Keys click without a touch, and those on the screen only type.
for (const event of ['pointerdown', 'click', 'input']) document.addEventListener(event, endToastAtTap, true)
onOverlayOpen(endToast)

interface Wait {
  page: unknown
  text: string
  mask: boolean
}

/** Tasks under way, the newest last. */
const waits: Wait[] = []
const loadingMark = document.createElement('div')
const loadingBox = loadingMark.appendChild(document.createElement('div'))
loadingBox.className = 'loading-mark__box'

let markTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Each page waits for its own tasks: whoever leaves it while one takes long can go on at once. Between two steps of one deed the
 * mark stays as it is, so that it is read out once.
 */
function showWait(): void {
  const wait = waits.filter(({ page }) => page === topPage()).at(-1)
  clearTimeout(markTimer)
  if (!wait) return void (markTimer = setTimeout(() => loadingMark.remove()))
  loadingMark.className = wait.mask ? 'loading-mark loading-mark--mask' : 'loading-mark'
  if (loadingBox.textContent !== wait.text) loadingBox.textContent = wait.text
  show(loadingMark)
}
watch(topPage, showWait, { flush: 'sync' })
// A success may be read to its end on the page below.
watch(topPage, () => toastElement.classList.contains('toast--success') || endToast())

// The mark leaves the way back free. Where a question or a sheet lies over it, a tap there goes back as well.
document.addEventListener('click', ({ isTrusted, target }) => {
  const isMasked = loadingMark.isConnected && loadingMark.classList.contains('loading-mark--mask')
  if (isTrusted && isMasked && (target as Element).matches('.van-overlay')) history.back()
})

/** Runs a task under the loading mark, which goes whatever happens. With the mask the page takes no taps meanwhile. */
export async function withSpinner<T>(task: () => Promise<T>, text = '加载中', mask = true): Promise<T> {
  const wait = { page: topPage(), text, mask }
  waits.push(wait)
  showWait()
  try {
    return await task()
  } finally {
    waits.splice(waits.indexOf(wait), 1)
    showWait()
  }
}

/** Their file comes once the first screen stands: what tells of a lost connection must not need one. */
export const loadDialogs = () => import('./dialog')

/** Where the file still can't be had, the browser asks in its own way. */
async function ask(texts: DialogTexts, matters?: () => boolean): Promise<boolean> {
  const kit = await loadDialogs().catch(() => undefined)
  if (kit) return kit.openDialog(texts, matters)
  const words = [texts.title, texts.content].filter(Boolean).join('\n\n')
  if (texts.cancelText !== undefined) return window.confirm(words)
  window.alert(words)
  return true
}

interface Question extends DialogTexts {
  /** The app asks, not the page: whatever is under way, and wherever the user has gone meanwhile. */
  isAppWide?: boolean
}

/** What is being asked now. */
const questions = new Set<string>()

/**
 * A question; true when the user confirms. It belongs to the page on the screen, and goes with it; one that is tapped for
 * twice is asked once.
 */
export async function confirm({ isAppWide, ...texts }: Question): Promise<boolean> {
  const page = topPage()
  const question = JSON.stringify(texts)
  if (!isAppWide && questions.has(question)) return false
  questions.add(question)
  try {
    return await ask({ cancelText: '取消', ...texts }, () => isAppWide || page === topPage())
  } finally {
    questions.delete(question)
  }
}

/** A message that the user has to close. */
export async function alert(texts: DialogTexts | string): Promise<void> {
  await ask(typeof texts === 'string' ? { content: texts } : texts)
}
