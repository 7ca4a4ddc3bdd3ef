import { ref, shallowRef } from 'vue'
import type { Ref } from 'vue'
import { onShow } from '@/navigation'
import { showFailure } from '@/utils/showFailure'

/**
 * What a page asks for, for `LoadState` to show; the page calls `load` when it is time. Asked again, the old answer stays
 * until a new one is there, and only the answer to the newest question counts.
 */
export function useLoad<Result>(ask: () => Promise<Result>) {
  const result = ref() as Ref<Result | undefined>
  const error = shallowRef<unknown>()
  const loading = ref(false)
  let latest = 0

  async function load(): Promise<void> {
    const turn = ++latest
    error.value = undefined
    loading.value = true
    try {
      const answer = await ask()
      if (turn === latest) result.value = answer
    } catch (reason) {
      if (turn !== latest) return
      // What is there stays to be seen, so the failure has to be told.
      if (result.value === undefined) error.value = reason
      else showFailure(reason)
    } finally {
      if (turn === latest) loading.value = false
    }
  }

  // Whoever had to sign in first, or to find a connection, comes back to it.
  onShow(() => {
    if (error.value) load()
  })

  return { result, error, loading, load }
}
