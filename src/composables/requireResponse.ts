import type { Ref } from 'vue'
import { withSpinner } from '@/utils/feedback'
import { NoResponse } from '@/utils/noResponse'

/**
 * Reloads data that an action needs, before it continues. Takes `load` and `error` of `useLoad`. Throws if there is no response, so that
 * the action stops and the next tap retries. After a refusal the action continues, because a retry would be refused too.
 */
export async function requireResponse(load: () => Promise<void>, error: Ref<unknown>): Promise<void> {
  await withSpinner(load)
  if (error.value instanceof NoResponse) throw error.value
}
