import { watch } from 'vue'
import type { Ref } from 'vue'
import { onShow } from '@/navigation'
import type { PagedList } from '@/store/pagedList'
import { ignoreFailure } from '@/utils/cancelled'

interface FreshList extends PagedList<unknown> {
  refetch: () => Promise<void>
}

/**
 * Behind a tab things have moved on since it was built, which may be before it was first seen. They are asked for again
 * when it is opened, and when one comes back to it from another page. Whoever has scrolled to further pages keeps the place.
 * Gives what asks for the one in sight, for a page that has changed something there.
 */
export function useTabRefresh(current: Ref<number>, lists: FreshList[], pageSize = 10): () => void {
  function refresh(): void {
    const list = lists[current.value]
    const isBuilt = list.dataSource.length > 0 || !list.hasMore
    if (!isBuilt || list.loading) return
    // Where that fails the rows stay: a message would take the place of the success that one comes back with.
    if (list.dataSource.length > pageSize) list.refetch().catch(ignoreFailure)
    else list.reload()
  }
  watch(current, refresh)
  onShow(refresh)
  return refresh
}
