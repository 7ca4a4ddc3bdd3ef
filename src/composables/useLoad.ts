import { onScopeDispose, ref, shallowRef } from 'vue'
import type { Ref } from 'vue'
import { onShow } from '@/navigation'
import { NoResponse } from '@/utils/noResponse'
import { stopRetrying, retryOnReconnect } from '@/utils/retryOnReconnect'
import { UserError } from '@/utils/userError'

/**
 * Loads a page's data for `LoadState`. The page calls `load`, also to reload.
 *
 * - During a reload, the old result stays. If the reload fails, the old result stays too, and `LoadState` shows the error above it.
 * - If `load` is called again before it has finished, only the newest response counts, and both calls wait for it.
 * - If `fetchResult` returns null or undefined, the record doesn't exist (any more), and `error` has the text `notFoundText`.
 */
export function useLoad<Result>(fetchResult: () => Promise<Result>, notFoundText = '没有找到这条记录') {
  const result = ref() as Ref<NonNullable<Result> | undefined>
  const error = shallowRef<unknown>()
  const loading = ref(false)
  let loadCount = 0
  let newestLoad = Promise.resolve()

  const load = (): Promise<void> => (newestLoad = fetchAndStore())

  async function fetchAndStore(): Promise<void> {
    const loadNumber = ++loadCount
    error.value = undefined
    loading.value = true
    stopRetrying(load)
    try {
      const response = await fetchResult()
      if (loadNumber !== loadCount) return newestLoad
      result.value = response ?? undefined
      if (result.value === undefined) error.value = new UserError(notFoundText)
    } catch (reason) {
      if (loadNumber !== loadCount) return newestLoad
      if (reason instanceof NoResponse) retryOnReconnect(load)
      error.value = reason
    } finally {
      if (loadNumber === loadCount) loading.value = false
    }
  }

  // After an error, try again when the user returns to the page: they may have signed in elsewhere, or be online again.
  onShow(async () => {
    // The page's own `onShow` listeners run first. If they have called `load`, there is no error any more.
    await Promise.resolve()
    if (error.value) load()
  })
  onScopeDispose(() => stopRetrying(load), true)

  return { result, error, loading, load }
}
