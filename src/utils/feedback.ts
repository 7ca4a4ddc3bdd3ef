// Feedback for the user: toasts, the spinner, dialogs.
import { watch } from 'vue'
import { onOverlayOpen, topPage } from '@/navigation'
import '@/styles/feedback.css'
import type { DialogTexts } from './dialog'

/**
 * Screen readers read out the text that appears in these two elements. `visibleMessages` holds the toast and the spinner, `announcement`
 * is invisible. Both have to be on the page before their first text.
 */
const visibleMessages = document.createElement('div')
const announcement = document.createElement('p')
announcement.className = 'visually-hidden'
for (const element of [visibleMessages, announcement]) element.setAttribute('role', 'status')
// Read out only the new text. By default, a toast would be repeated whenever a spinner appears beside it.
visibleMessages.setAttribute('aria-atomic', 'false')
document.body.append(visibleMessages, announcement)

function showMessage(element: HTMLElement): void {
  if (!visibleMessages.isConnected) document.body.append(visibleMessages, announcement)
  if (!element.isConnected) visibleMessages.append(element)
}

let announcementTimer: ReturnType<typeof setTimeout> | undefined

/** Makes screen readers read out a text that isn't visible, for example that a picture was added. */
export function announce(text: string): void {
  clearTimeout(announcementTimer)
  announcement.textContent = text
  announcementTimer = setTimeout(() => announcement.replaceChildren(), 5000)
}

/** Toast duration for errors, in milliseconds: so long that only a tap ends it, for users who put the phone down during a request. */
export const UNTIL_NEXT_TAP = 3_600_000

interface Toast {
  element: HTMLElement
  isSuccess: boolean
  duration: number
  /** Taps don't hide the toast before this time. */
  minDuration: number
  shownAt: number
  timer?: ReturnType<typeof setTimeout>
}
const createToast = (): Toast => ({ element: document.createElement('p'), isSuccess: false, duration: 0, minDuration: 0, shownAt: 0 })

const toastList = document.createElement('div')
toastList.className = 'toasts'
const visibleToasts = new Set<Toast>()
/** The toast of the current page. The page's next message replaces its text. */
const pageToast = createToast()

function hide(toast: Toast): void {
  clearTimeout(toast.timer)
  visibleToasts.delete(toast)
  toast.element.remove()
}

/** Hides the toast after its duration, counted from when the app is visible: the screen may be off when the toast appears. */
function restartTimer(toast: Toast): void {
  clearTimeout(toast.timer)
  toast.shownAt = Date.now()
  if (!document.hidden) toast.timer = setTimeout(hide, toast.duration, toast)
}
document.addEventListener('visibilitychange', () => visibleToasts.forEach(restartTimer))

/** In milliseconds. */
const MIN_OUTCOME_DURATION = 2000

function show(toast: Toast, text: string, duration: number, kind: 'text' | 'success'): void {
  toast.element.className = `toast toast--${kind}`
  toast.element.textContent = text
  toast.isSuccess = kind === 'success'
  const readingTime = text.length * 90
  toast.duration = Math.max(duration, readingTime)
  // A success or failure can appear while the user is tapping or typing, so taps don't hide it before it could be read.
  toast.minDuration = toast.isSuccess || duration >= UNTIL_NEXT_TAP ? Math.max(MIN_OUTCOME_DURATION, readingTime) : 0
  restartTimer(toast)
  visibleToasts.add(toast)
  if (!toast.element.isConnected) toastList.append(toast.element)
  showMessage(toastList)
}

/** Shows a short message at the top of the screen. Without a text, as in some refusals, it shows a general error; "" shows nothing. */
export function toast(text?: string | null, duration = 2500, kind: 'text' | 'success' = 'text'): void {
  text ??= '没有成功，请稍后再试'
  if (text) show(pageToast, text, duration, kind)
}

/** Shows a toast about a page that the user has left. It appears beside the toast of the current page and stays until the next tap. */
export function toastForLeftPage(text: string, kind: 'text' | 'success' = 'text'): void {
  const sameToast = [...visibleToasts].find(({ element }) => element.textContent === text)
  show(sameToast ?? createToast(), text, UNTIL_NEXT_TAP, kind)
}

export const isToastShown = () => pageToast.element.isConnected
/** Hides the toast of the current page. */
export const hideToast = () => hide(pageToast)

/** In milliseconds. The tap that caused a toast must not hide it. */
const MAX_TAP_DURATION = 300

/**
 * Called when the user taps, types or opens a dialog. Hides the toast as soon as it has been visible for `minDuration`. If a success is newer
 * than that, it stays until the next tap.
 */
function hideWhenRead(toast: Toast): void {
  const age = Date.now() - toast.shownAt
  if (age <= (toast.isSuccess ? toast.minDuration : MAX_TAP_DURATION)) return
  if (age >= toast.minDuration) return hide(toast)
  clearTimeout(toast.timer)
  toast.timer = setTimeout(hide, toast.minDuration - age, toast)
}
// A hardware keyboard causes clicks without a `pointerdown`, and the on-screen keyboard only causes `input`.
for (const event of ['pointerdown', 'click', 'input']) document.addEventListener(event, () => visibleToasts.forEach(hideWhenRead), true)
// A toast could cover the first line of a dialog.
onOverlayOpen(() => visibleToasts.forEach(hideWhenRead))

interface SpinnerTask {
  page: unknown
  text: string
  blocksTaps: boolean
}

/** Tasks that run with a spinner, the newest last. */
const tasks: SpinnerTask[] = []
const spinner = document.createElement('div')
const spinnerBox = spinner.appendChild(document.createElement('div'))
spinnerBox.className = 'spinner__box'

let spinnerTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Shows the spinner while the top page has a running task. Tasks of other pages don't block this page. Between two successive tasks the
 * spinner stays, so that screen readers read it out only once.
 */
function updateSpinner(): void {
  const task = tasks.filter(({ page }) => page === topPage()).at(-1)
  clearTimeout(spinnerTimer)
  if (!task) return void (spinnerTimer = setTimeout(() => spinner.remove()))
  spinner.className = task.blocksTaps ? 'spinner spinner--mask' : 'spinner'
  if (spinnerBox.textContent !== task.text) spinnerBox.textContent = task.text
  showMessage(spinner)
}
watch(topPage, updateSpinner, { flush: 'sync' })
// When the page changes, a success stays, and a failure of the previous page disappears when the user has had time to read it.
watch(topPage, () => pageToast.isSuccess || hideWhenRead(pageToast))

// The Back button must work while the spinner blocks the page. If a dialog's overlay covers the button, a tap on the overlay goes back.
document.addEventListener('click', ({ isTrusted, target }) => {
  const isMasked = spinner.isConnected && spinner.classList.contains('spinner--mask')
  if (isTrusted && isMasked && (target as Element).matches('.van-overlay')) history.back()
})

/** Shows the spinner until the task succeeds or fails. With `blocksTaps`, the page ignores taps until then. */
export async function withSpinner<T>(task: () => Promise<T>, text = '加载中', blocksTaps = true): Promise<T> {
  const spinnerTask = { page: topPage(), text, blocksTaps }
  tasks.push(spinnerTask)
  updateSpinner()
  try {
    return await task()
  } finally {
    tasks.splice(tasks.indexOf(spinnerTask), 1)
    updateSpinner()
  }
}

/** Loads the code of the dialogs. Also called soon after the app's start, so that dialogs can open even if the connection is lost. */
export const loadDialogs = () => import('./dialog')

/** If the dialog's chunk can't be loaded, the browser's own dialog is shown. */
async function openDialog(texts: DialogTexts, isRelevant?: () => boolean): Promise<boolean> {
  const dialogs = await loadDialogs().catch(() => undefined)
  if (dialogs) return dialogs.openDialog(texts, isRelevant)
  const text = [texts.title, texts.content].filter(Boolean).join('\n\n')
  if (texts.cancelText !== undefined) return window.confirm(text)
  window.alert(text)
  return true
}

interface ConfirmOptions extends DialogTexts {
  /** The dialog belongs to the whole app, not to a page: it stays open when the user opens another page. */
  staysOnNewPage?: boolean
}

/** Texts of the open dialogs, as JSON. */
const openDialogTexts = new Set<string>()

/**
 * Opens a dialog with a confirm and a cancel button, and returns true if the user confirms. The dialog closes with its page. If the same
 * dialog is already open, for example after a double tap, this returns false at once.
 */
export async function confirm({ staysOnNewPage, ...texts }: ConfirmOptions): Promise<boolean> {
  const page = topPage()
  const key = JSON.stringify(texts)
  if (!staysOnNewPage && openDialogTexts.has(key)) return false
  openDialogTexts.add(key)
  try {
    return await openDialog({ cancelText: '取消', ...texts }, () => staysOnNewPage || page === topPage())
  } finally {
    openDialogTexts.delete(key)
  }
}

/** Opens a dialog with only a confirm button. */
export async function alert(texts: DialogTexts | string): Promise<void> {
  await openDialog(typeof texts === 'string' ? { content: texts } : texts)
}
