import { closeDialog, showDialog } from 'vant/es/dialog'
import 'vant/es/dialog/style/index'
import type { DialogTexts } from './feedback'

/** The control shows only one; a second one at the same time would leave whoever asked first without an answer. */
let last: Promise<unknown> = Promise.resolve()

/** True when the user confirms; without `cancelText` there is only the one button. */
export function openDialog(texts: DialogTexts): Promise<boolean> {
  const answer = last.then(() => ask(texts))
  last = answer
  return answer
}

function ask({ title, content, confirmText = '确定', cancelText, careful }: DialogTexts): Promise<boolean> {
  return new Promise((resolve) => {
    const decide = (answer: boolean) => {
      window.removeEventListener('popstate', leave)
      resolve(answer)
    }
    // The browser's way back closes it too, and says no.
    const leave = () => {
      closeDialog()
      decide(false)
    }
    window.addEventListener('popstate', leave)
    showDialog({
      title,
      message: content,
      confirmButtonText: confirmText,
      className: careful && 'dialog--careful',
      showCancelButton: cancelText !== undefined,
      cancelButtonText: cancelText,
    }).then(
      () => decide(true),
      () => decide(false),
    )
  })
}
