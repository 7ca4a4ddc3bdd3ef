import { watch } from 'vue'
import type { Ref } from 'vue'

/**
 * Lets `confirmCurrentTerms` ask its question in a dialog of the page. The dialog's confirm button calls `accept`. Closing the dialog in any
 * other way means no.
 */
export function useDialogAnswer(shown: Ref<boolean>) {
  let resolveAnswer: ((isAccepted: boolean) => void) | undefined
  watch(shown, (isOpen) => isOpen || resolveAnswer?.(false))

  function askUser(): Promise<boolean> {
    shown.value = true
    return new Promise((resolve) => (resolveAnswer = resolve))
  }
  return { askUser, accept: () => resolveAnswer?.(true) }
}
