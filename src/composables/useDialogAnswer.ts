import { watch } from 'vue'
import type { Ref } from 'vue'

/** The answer to a question in the page's own dialog, for `confirmCurrentTerms`. Closing the dialog in any way other than `yes` means no. */
export function useDialogAnswer(shown: Ref<boolean>) {
  let answer: ((yes: boolean) => void) | undefined
  watch(shown, (open) => open || answer?.(false))

  function askUser(): Promise<boolean> {
    shown.value = true
    return new Promise((resolve) => (answer = resolve))
  }
  return { askUser, accept: () => answer?.(true) }
}
