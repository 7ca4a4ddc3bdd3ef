import { closeDialog, showDialog } from 'vant/es/dialog'
import 'vant/es/dialog/style/index'
import { watch } from 'vue'
import { browserNavigationCount } from '@/navigation'

export interface DialogTexts {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  /** For what can't be undone: the way back stands out, not the way on. */
  highlightCancel?: boolean
}

/** A button that says more gets a line of its own. */
const WORDY = 8

/** The control shows only one; a second one at the same time would leave whoever asked first without an answer. */
let last: Promise<unknown> = Promise.resolve()

/** True when the user confirms; without `cancelText` there is only the one button. It closes when it `matters` no longer. */
export function openDialog(texts: DialogTexts, matters = () => true): Promise<boolean> {
  const answer = last.then(() => matters() && ask(texts, matters))
  last = answer
  return answer
}

function ask({ title, content, confirmText = '确定', cancelText, highlightCancel }: DialogTexts, matters: () => boolean): Promise<boolean> {
  return new Promise((resolve) => {
    const decide = (answer: boolean) => {
      stop()
      document.removeEventListener('keydown', decline)
      resolve(answer)
    }
    const refuse = () => {
      closeDialog()
      decide(false)
    }
    // Going back says no, also where there is only one button, and so does an address typed into the browser.
    const decline = ({ key }: KeyboardEvent) => key === 'Escape' && refuse()
    document.addEventListener('keydown', decline)
    const stop = watch([browserNavigationCount, matters], refuse)
    showDialog({
      title,
      message: content,
      confirmButtonText: confirmText,
      className: { 'dialog--careful': highlightCancel, 'dialog--wordy': confirmText.length > WORDY },
      showCancelButton: cancelText !== undefined,
      cancelButtonText: cancelText,
      closeOnPopstate: false,
    }).then(
      () => decide(true),
      () => decide(false),
    )
  })
}
