// Short answers to the user: toasts, the loading mark, dialogs.
import '@/styles/feedback.css'

export interface DialogTexts {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  /** Colour of the confirm button, for steps that can't be undone. */
  confirmColor?: string
}

let toastElement: HTMLElement | undefined
let toastTimer: ReturnType<typeof setTimeout> | undefined

/** A short message in the middle of the screen. */
export function toast(text: string, duration = 2500, kind: 'text' | 'success' = 'text'): void {
  if (!text) return
  clearTimeout(toastTimer)
  toastElement ??= document.body.appendChild(document.createElement('div'))
  toastElement.className = `toast toast--${kind}`
  toastElement.setAttribute('role', 'status')
  toastElement.textContent = text
  toastElement.hidden = false
  // Long messages stay long enough to be read.
  toastTimer = setTimeout(() => toastElement!.remove(), Math.max(duration, text.length * 90))
  if (!toastElement.isConnected) document.body.append(toastElement)
}

let loadingElement: HTMLElement | undefined

/** The one loading mark. With a mask the page takes no taps until `hideLoading`. */
export function showLoading(text = '加载中', mask = false): void {
  loadingElement ??= document.createElement('div')
  loadingElement.className = mask ? 'loading-mark loading-mark--mask' : 'loading-mark'
  loadingElement.setAttribute('role', 'status')
  const box = document.createElement('div')
  box.className = 'loading-mark__box'
  box.textContent = text
  loadingElement.replaceChildren(box)
  if (!loadingElement.isConnected) document.body.append(loadingElement)
}

export function hideLoading(): void {
  loadingElement?.remove()
}

/** Runs a task under the loading mark, which goes whatever happens. */
export async function underLoading<T>(task: () => Promise<T>, text?: string): Promise<T> {
  showLoading(text, true)
  try {
    return await task()
  } finally {
    hideLoading()
  }
}

/** A question; true when the user confirms. */
export async function confirm(texts: DialogTexts): Promise<boolean> {
  const { openDialog } = await import('./dialog')
  return openDialog({ cancelText: '取消', ...texts })
}

/** A message that the user has to close. */
export async function alert(texts: DialogTexts | string): Promise<void> {
  const { openDialog } = await import('./dialog')
  await openDialog(typeof texts === 'string' ? { content: texts } : texts)
}
