import { reactive } from 'vue'
import { createPagedList } from '@/store/pagedList'
import type { ListOptions, RowsOf } from '@/store/pagedList'

/**
 * A list that belongs to one page. `StoreList` shows it as it shows a store; a page that draws it by itself adds
 *   onPullDownRefresh(list.reload)
 *   onReachBottom(list.getNextPage)
 * and calls `reload` for the first rows. They should fill the screen: a page that can't scroll never reaches its end.
 */
export const usePagedList = <Request extends object, Data, Raw = RowsOf<Data>, Row = Raw>(options: ListOptions<Request, Data, Raw, Row>) =>
  reactive(createPagedList(options))
