import { ref } from 'vue'

/**
 * The checkbox of an agreement that the user has to read first: ticking it opens the agreement, where the user agrees.
 *   <AgreementPopup v-if="isAgreementOpen" :path="…" @answer="closeAgreement" />
 */
export function useConsent() {
  const hasAgreed = ref(false)
  const isAgreementOpen = ref(false)

  function toggleConsent(): void {
    if (hasAgreed.value) hasAgreed.value = false
    else isAgreementOpen.value = true
  }

  /** Closes the agreement. If the user neither accepted nor refused it, the checkbox doesn't change. */
  function closeAgreement(accepted = hasAgreed.value): void {
    hasAgreed.value = accepted
    isAgreementOpen.value = false
  }

  return { hasAgreed, isAgreementOpen, toggleConsent, closeAgreement }
}
