import { watch } from 'vue'
import type { Ref } from 'vue'
import { onShow } from '@/navigation'
import type { PagedList } from '@/store/pagedList'
import { ignoreFailure } from '@/utils/cancelled'

interface RefetchableList extends PagedList<unknown> {
  refetch: () => Promise<void>
}

/**
 * Refreshes the list of the selected tab when the user opens the tab or returns from another page, because its data may have changed. If more
 * than one page of rows is loaded, all of them are refetched, so that the scroll position stays. Returns the function that refreshes the list,
 * for pages that have changed something in it.
 */
export function useTabRefresh(currentTab: Ref<number>, lists: RefetchableList[], pageSize = 10): () => void {
  function refresh(): void {
    const list = lists[currentTab.value]
    const wasLoaded = list.dataSource.length > 0 || !list.hasMore
    if (!wasLoaded || list.loading) return
    // If this fails, the old rows stay. An error message could replace the success message of the page that the user returns from.
    if (list.dataSource.length > pageSize) list.refetch().catch(ignoreFailure)
    else list.reload()
  }
  watch(currentTab, refresh)
  onShow(refresh)
  return refresh
}
