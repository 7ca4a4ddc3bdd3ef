import { watch } from 'vue'
import { onShow } from '@/navigation'

/** Loads a tab when it is selected, and when the user returns to the page, because other pages may have changed the data. */
export function useTabLoad(isShown: () => boolean, load: () => Promise<unknown>): void {
  let isLoading = false
  async function loadOnce(): Promise<void> {
    if (isLoading || !isShown()) return
    isLoading = true
    await load().finally(() => (isLoading = false))
  }
  watch(isShown, loadOnce, { immediate: true })
  onShow(loadOnce)
}
