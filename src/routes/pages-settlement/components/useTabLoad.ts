import { watch } from 'vue'
import { onShow } from '@/navigation'

/**
 * Loads a tab's content whenever it comes into sight: by the tab, and when one comes back to the page, since what is
 * done on other pages changes it.
 */
export function useTabLoad(isShown: () => boolean, load: () => Promise<unknown>): void {
  let running = false
  async function loadOnce(): Promise<void> {
    if (running || !isShown()) return
    running = true
    await load().finally(() => (running = false))
  }
  watch(isShown, loadOnce, { immediate: true })
  onShow(loadOnce)
}
