import { defineStore } from 'pinia'
import { createPagedList } from './pagedList'
import type { ListOptions, RowsOf } from './pagedList'
import { onResetAccount } from './resetAccount'

/**
 * Creates a store for a list that should keep its rows when its page is closed:
 *   export const useHelpStore = createPageStore({ id: 'helpStore', queryFunc: queryInfoByPage, queryParam: { … } })
 * Show it with `<StoreList :store="useHelpStore()">`.
 */
export function createPageStore<Request extends object, Data, Raw = RowsOf<Data>, Row = Raw>({
  id,
  ...options
}: ListOptions<Request, Data, Raw, Row> & { id: string }) {
  const useStore = defineStore(id, () => {
    const { reset, ...list } = createPagedList(options)
    return { ...list, $reset: reset }
  })
  onResetAccount(() => useStore().$reset())
  return useStore
}
