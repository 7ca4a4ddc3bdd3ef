import { watch } from 'vue'
import type { Ref } from 'vue'
import { onShow } from '@/navigation'
import type { PagedList } from '@/store/pagedList'

/**
 * Behind a tab things have moved on since it was built, which may be before it was first seen. They are asked for again
 * when it is opened, and when one comes back to it from another page, unless the user has scrolled to further pages and
 * would lose the place.
 */
export function useFreshTab(current: Ref<number>, lists: PagedList<unknown>[], pageSize = 10): void {
  function refresh(): void {
    const list = lists[current.value]
    const isBuilt = list.dataSource.length > 0 || !list.hasMore
    if (isBuilt && !list.loading && list.dataSource.length <= pageSize) list.reload()
  }
  watch(current, refresh)
  onShow(refresh)
}
