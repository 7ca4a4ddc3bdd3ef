import type { Ref } from 'vue'
import { onPullDownRefresh } from '@/navigation'
import { useLoad } from './useLoad'

/**
 * Loads data that the page can do without, such as a dictionary, a setting or today's date. Until they have arrived, it retries whenever the
 * page is shown or pulled down.
 *   const rates = useOptionalData(() => getDepositRates(kind))
 */
export function useOptionalData<Result>(fetchResult: () => Promise<Result>): Ref<Result | undefined> {
  const { result, load } = useLoad(fetchResult)
  load()
  onPullDownRefresh(() => (result.value === undefined ? load() : undefined))
  return result
}
