import { quertSaleList } from '@/api/sellInfo'
import type { SaleFilter } from '@/api/sellInfo'
import { usePagedList } from '@/composables/usePagedList'
import type { ListedSale } from './saleRecords'

/** The tab with the loads that wait for the seller. */
export const TO_SETTLE = 1

const stages = ['售粮中', '待结算', '结算中', '已完成']

/** The records by how far they have come; the stages are numbered from 1. */
export function useSaleTabs(season: () => Pick<ListedSale, 'seasonId' | 'seasonName'>) {
  const tabs = stages.map((name, index) => ({
    name,
    list: usePagedList({
      queryFunc: quertSaleList,
      queryParam: { saleType: index + 1 },
      idOf: ({ code }) => code,
      mapFunc: (sale): ListedSale => ({ ...sale, ...season() }),
    }),
  }))

  /** Those that nobody has seen yet load by themselves. */
  function show(filter: SaleFilter): void {
    for (const { list } of tabs) {
      list.mergeQueryParam(filter)
      if (list.loading || list.error || list.dataSource.length || !list.hasMore) list.reload()
    }
  }

  return { tabs, show }
}
