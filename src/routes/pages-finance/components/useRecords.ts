/*
 * Feeds a caller's page request into the shared paged list and adds the customer's id to it.
 * Reaching the bottom asks for the next page, and showing the page triggers the refetch.
 */
import type { Reply } from '@/api/common/request'
import type { FinancePage } from '@/api/finance'
import { useFinanceCustomer } from '@/composables/useFinanceSession'
import { usePagedList } from '@/composables/usePagedList'
import { onReachBottom, onShow } from '@/navigation'

/** Loads the customer's applications or loans page by page. Refetches them when the user returns to the page. */
export function useRecords<Filter, Row>(
  fetchPage: (customerId: string, page: number, filter: Filter) => Promise<Reply<FinancePage<Row>>>,
  filter: Filter,
  getRowId?: (row: Row) => unknown,
) {
  const { awaitCustomer } = useFinanceCustomer()
  const list = usePagedList({
    // The customer is awaited inside the query, so the list can be created before the customer is
    // known.
    queryFunc: async ({ page, filter }: { page: { pageNo: number }; filter: Filter }) =>
      fetchPage((await awaitCustomer()).customerId, page.pageNo, filter),
    queryParam: { filter },
    dataMap: ({ records }) => records,
    getTotal: ({ total }) => total,
    getRowId,
  })
  onReachBottom(list.getNextPage)
  onShow(list.refetch)
  return list
}
