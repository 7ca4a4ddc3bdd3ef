import { ref } from 'vue'

/**
 * The checkbox of an agreement that the user has to read first: ticking it opens the reader, where the user agrees.
 *   <AgreementReader v-if="isReaderOpen" :path="…" @answer="closeReader" />
 */
export function useConsent() {
  const hasAgreed = ref(false)
  const isReaderOpen = ref(false)

  function toggleConsent(): void {
    if (hasAgreed.value) hasAgreed.value = false
    else isReaderOpen.value = true
  }

  /** Closes the agreement. If the user neither accepted nor refused it, the checkbox doesn't change. */
  function closeReader(accepted = hasAgreed.value): void {
    hasAgreed.value = accepted
    isReaderOpen.value = false
  }

  return { hasAgreed, isReaderOpen, toggleConsent, closeReader }
}
