import { onScopeDispose, ref, shallowRef } from 'vue'
import type { Ref } from 'vue'
import { onShow } from '@/navigation'
import { NoAnswer } from '@/utils/noAnswer'
import { stopRetrying, retryOnReconnect } from '@/utils/retryOnReconnect'
import { UserError } from '@/utils/userError'

/**
 * What a page asks for, for `LoadState` to show; the page calls `load` when it is time. Asked again, the old answer stays
 * until a new one is there, and what went wrong is told above it; only the answer to the newest question counts, and whoever
 * waits for one before it waits for that. An answer without anything says that there is no such record (any more), which is
 * told like a failure, in the words of `nothing`: no page waits for what won't come.
 */
export function useLoad<Result>(ask: () => Promise<Result>, nothing = '没有找到这条记录') {
  const result = ref() as Ref<NonNullable<Result> | undefined>
  const error = shallowRef<unknown>()
  const loading = ref(false)
  let latest = 0
  let newest = Promise.resolve()

  const load = (): Promise<void> => (newest = renew())

  async function renew(): Promise<void> {
    const turn = ++latest
    error.value = undefined
    loading.value = true
    stopRetrying(load)
    try {
      const answer = await ask()
      if (turn !== latest) return newest
      result.value = answer ?? undefined
      if (result.value === undefined) error.value = new UserError(nothing)
    } catch (reason) {
      if (turn !== latest) return newest
      if (reason instanceof NoAnswer) retryOnReconnect(load)
      // A refusal, which is no Error, may mean that the rows are gone: nobody should act on them. Without an answer they stay.
      if (Array.isArray(result.value) && !(reason instanceof Error)) result.value = undefined
      error.value = reason
    } finally {
      if (turn === latest) loading.value = false
    }
  }

  // Whoever had to sign in first, or to find a connection, comes back to it.
  onShow(() => {
    if (error.value) load()
  })
  onScopeDispose(() => stopRetrying(load), true)

  return { result, error, loading, load }
}
