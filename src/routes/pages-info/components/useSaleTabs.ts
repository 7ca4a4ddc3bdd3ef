import { quertSaleList } from '@/api/sellInfo'
import type { SaleFilter } from '@/api/sellInfo'
import { usePagedList } from '@/composables/usePagedList'
import type { ListedSale } from './saleRecords'

/** Index of the tab with the loads whose settlement the seller must confirm. */
export const CONFIRMATION_TAB = 1

const stages = ['售粮中', '待结算', '结算中', '已完成']

/** The seller's sales, one list for each stage. The backend numbers the stages from 1. */
export function useSaleTabs(season: () => Pick<ListedSale, 'seasonId' | 'seasonName'>) {
  const tabs = stages.map((name, index) => ({
    name,
    list: usePagedList({
      queryFunc: quertSaleList,
      queryParam: { saleType: index + 1 },
      getRowId: ({ code }) => code,
      mapFunc: (sale): ListedSale => ({ ...sale, ...season() }),
    }),
  }))

  /** Applies a filter. Lists that haven't been shown yet load when their tab is opened. */
  function applyFilter(filter: SaleFilter): void {
    for (const { list } of tabs) {
      list.mergeQueryParam(filter)
      if (list.loading || list.error || list.dataSource.length || !list.hasMore) list.reload()
    }
  }

  return { tabs, applyFilter }
}
