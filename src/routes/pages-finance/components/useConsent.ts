import { ref } from 'vue'

/**
 * An agreement that has to be read before it is ticked: the tick opens the reader, and its answer sets the tick.
 *   <AgreementReader v-if="reading" :path="…" @answer="answer" />
 */
export function useConsent() {
  const agreed = ref(false)
  const reading = ref(false)

  function toggle(): void {
    if (agreed.value) agreed.value = false
    else reading.value = true
  }

  /** Whoever reads it again and goes back has decided nothing. */
  function answer(accepted = agreed.value): void {
    agreed.value = accepted
    reading.value = false
  }

  return { agreed, reading, toggle, answer }
}
