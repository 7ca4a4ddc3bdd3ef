import { watch } from 'vue'
import type { Ref } from 'vue'

/** What `agreed` asks in a dialog of the page's own, opened by `shown`. However that is closed, without a yes it is a no. */
export function useDialogAnswer(shown: Ref<boolean>) {
  let answer: ((yes: boolean) => void) | undefined
  watch(shown, (open) => open || answer?.(false))

  function askUser(): Promise<boolean> {
    shown.value = true
    return new Promise((resolve) => (answer = resolve))
  }
  return { askUser, accept: () => answer?.(true) }
}
