import { watch } from 'vue'
import type { Ref } from 'vue'
import type { PagedList } from '@/store/pagedList'

/**
 * Behind a tab things have moved on since it was built, which may be before it was first seen. They are asked for again
 * when it is opened, unless the user has scrolled to further pages and would lose the place.
 */
export function useFreshTab(current: Ref<number>, lists: PagedList<unknown>[], pageSize = 10): void {
  watch(current, (index) => {
    const list = lists[index]
    const isBuilt = list.dataSource.length > 0 || !list.hasMore
    if (isBuilt && !list.loading && list.dataSource.length <= pageSize) list.reload()
  })
}
