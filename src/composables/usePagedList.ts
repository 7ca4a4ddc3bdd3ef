import { reactive } from 'vue'
import { createPagedList } from '@/store/pagedList'
import type { ListOptions, RowsOf } from '@/store/pagedList'

/**
 * A list that is loaded page by page and belongs to one page of the app. `StoreList` shows it. A page that doesn't use `StoreList` calls
 * `list.reload()` for the first rows, and adds:
 *   onPullDownRefresh(list.reload)
 *   onReachBottom(list.getNextPage)
 * The first rows must fill the screen: if the user can't scroll, `onReachBottom` is never called.
 */
export const usePagedList = <Request extends object, Data, Raw = RowsOf<Data>, Row = Raw>(options: ListOptions<Request, Data, Raw, Row>) =>
  reactive(createPagedList(options))
