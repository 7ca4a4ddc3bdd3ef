import type { Ref } from 'vue'
import { withSpinner } from '@/utils/feedback'
import { NoAnswer } from '@/utils/noAnswer'

/**
 * Asks once more for what a deed depends on, by what `useLoad` gives. A refusal is an answer, and the deed goes on; without any the
 * tap has failed, and the next one asks again.
 */
export async function requireResponse(load: () => Promise<void>, error: Ref<unknown>): Promise<void> {
  await withSpinner(load)
  if (error.value instanceof NoAnswer) throw error.value
}
