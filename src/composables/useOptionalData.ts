import type { Ref } from 'vue'
import { onPullDownRefresh } from '@/navigation'
import { useLoad } from './useLoad'

/**
 * Something that a page names or counts with, and for which nobody waits: a dictionary, a setting, today's date. It is asked
 * for at once and, as long as it isn't there, whenever the page is shown or pulled down.
 *   const rates = useAside(() => getDepositRates(kind))
 */
export function useOptionalData<Result>(ask: () => Promise<Result>): Ref<Result | undefined> {
  const { result, load } = useLoad(ask)
  load()
  onPullDownRefresh(() => (result.value === undefined ? load() : undefined))
  return result
}
