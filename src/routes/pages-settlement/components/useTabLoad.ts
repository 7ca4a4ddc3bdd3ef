import { watch } from 'vue'
import { onShow } from '@/navigation'

/**
 * Loads a tab's content when the tab is selected, and when the user returns to the page: other pages may have changed the data.
 */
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
