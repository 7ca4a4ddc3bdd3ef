import { closeDialog, showDialog } from 'vant/es/dialog'
import 'vant/es/dialog/style/index'
import { watch } from 'vue'
import { browserNavigationCount } from '@/navigation'

export interface DialogTexts {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  /** For actions that can't be undone: highlights the cancel button instead of the confirm button. */
  highlightCancel?: boolean
  /** The dialog opens without a tap. It then ignores taps in its first second, because it may appear where the user is just tapping. */
  opensByItself?: boolean
}

/** Maximum length of the confirm button's text beside the cancel button. A longer one gets a line of its own. */
const MAX_CONFIRM_TEXT_LENGTH = 8

/** Vant shows only one dialog at a time, so each dialog waits until the previous one is closed. */
let previousAnswer: Promise<unknown> = Promise.resolve()

/**
 * Returns true if the user confirms. Without `cancelText`, the dialog has only a confirm button. As soon as `isRelevant` returns false,
 * the dialog closes and the answer is false.
 */
export function openDialog(texts: DialogTexts, isRelevant = () => true): Promise<boolean> {
  const answer = previousAnswer.then(() => isRelevant() && showAndWait(texts, isRelevant))
  previousAnswer = answer
  return answer
}

function showAndWait(
  { title, content, confirmText = '确定', cancelText, highlightCancel, opensByItself }: DialogTexts,
  isRelevant: () => boolean,
): Promise<boolean> {
  return new Promise((resolve) => {
    const finish = (answer: boolean) => {
      stopWatching()
      document.removeEventListener('keydown', cancelOnEscape)
      resolve(answer)
    }
    const cancel = () => {
      closeDialog()
      finish(false)
    }
    // The app's Back button also triggers Escape. It cancels the dialog even if there is only a confirm button.
    const cancelOnEscape = ({ key }: KeyboardEvent) => key === 'Escape' && cancel()
    document.addEventListener('keydown', cancelOnEscape)
    const stopWatching = watch([browserNavigationCount, isRelevant], cancel)
    showDialog({
      title,
      message: content,
      confirmButtonText: confirmText,
      className: {
        'dialog--careful': highlightCancel,
        'dialog--wordy': confirmText.length > MAX_CONFIRM_TEXT_LENGTH,
        'opens-by-itself': opensByItself,
      },
      showCancelButton: cancelText !== undefined,
      cancelButtonText: cancelText,
      closeOnPopstate: false,
    }).then(
      () => finish(true),
      () => finish(false),
    )
  })
}
