// What a grain's delivered loads wait for, and where a tap on it leads.
import type { CarSummary, ReturnSummary } from '@/api/summerOrder'
import { is } from '@/components/contract/card/cardFace'
import type { ListedContract } from '@/components/contract/card/cardFace'
import type { PageQuery, PageRoute } from '@/navigation'

export interface HeadItem {
  type: string
  count: number
  total: number
  /** Cars that wait, for a price (1) or for their settlement (0). */
  todo?: number
  todoType?: 0 | 1
  /** The kind of their contracts, where they have one. */
  contractType?: number
}

const ways = [
  ['summerDetail', '夏季一口价', 1],
  ['futuresRepricingDetail', '基础价期货再点价', 7],
  ['listRepricingDetail', '基础价挂牌再点价', 6],
  ['futuresPricingDetail', '期货点价', 5],
  ['returnDayListDetail', '回粮日挂牌价', undefined],
  ['summerFuturesDetail', '夏季期货点价', 9],
] as const

export function headItems(summary: ReturnSummary | undefined): HeadItem[] {
  if (!summary) return []
  const items: HeadItem[] = []
  const { waitChooseCarNum = 0, waiChooseWeight = 0 } = summary
  if (waitChooseCarNum > 0) items.push({ type: '待选择结算方式', count: waitChooseCarNum, total: waiChooseWeight })
  for (const [field, type, contractType] of ways) {
    const cars: CarSummary = summary[field] ?? {}
    const { grainDayPricingCount: toPrice, grainDaySettlementCount: toSettle, grainDayCount: count = 0, grainDayWeight: total = 0 } = cars
    if (!toPrice && !toSettle && !count && !total) continue
    items.push({ type, count, total, todo: toPrice || toSettle || 0, todoType: toPrice ? 1 : 0, contractType })
  }
  return items
}

/** The page where the cars of `item` are priced or settled, when it is clear which of the listed contracts is meant. */
export function pageOfItem({ contractType: kind, todoType }: HeadItem, listed: ListedContract[]): [PageRoute, PageQuery] | undefined {
  const own = listed.filter(({ type }) => type === kind)
  const inForce = own.filter(({ showStatus }) => is(showStatus, 3))
  const only = (contracts: ListedContract[]) => (contracts.length === 1 ? contracts[0] : undefined)

  if (kind === 7 && todoType === 1) {
    for (const { summerOrderIncreasesApiDTOList = [] } of own) {
      const open = summerOrderIncreasesApiDTOList.filter(({ status }) => is(status, 3))
      if (open.length === 1) return ['/pages-autumn-order/futures-second/price-info', { id: open[0].extendId }]
    }
  }
  if (kind === 7 && todoType === 0) {
    const contract = only(inForce.filter(({ showSettlementButton }) => is(showSettlementButton, 1)))
    if (contract) return ['/pages-autumn-order/futures-second/settlement-confirm', { id: contract.id }]
  }
  if ((kind === 6 || kind === 9) && todoType === 1) {
    const toPrice = only(inForce.filter(({ status }) => is(status, 8)))
    if (toPrice) return ['/pages-autumn-order/listed-second/price-apply', { contractNumber: toPrice.contractNumber }]
    const toSettle = only(inForce.filter(({ showSettlementButton }) => is(showSettlementButton, 8)))
    if (toSettle) return ['/pages-autumn-order/listed-second/settlement-confirm', { id: toSettle.id }]
  }
  return undefined
}
