// What a grain's delivered loads wait for, and where a tap on it leads.
import type { LoadSummary, ReturnSummary } from '@/api/summerOrder'
import { isCode } from '@/components/contract/card/contractCard'
import type { CardActions, ListedContract } from '@/components/contract/card/contractCard'
import { contractCardBuilders } from '@/components/contract/card/contractCardBuilders'
import { navigateTo } from '@/navigation'
import { add, sub } from '@/utils/decimal'
import { ContractKind } from '@/utils/enums'

export interface HeadItem {
  type: string
  count: number
  total: number
  /** Cars that wait, for a price (1) or for their settlement (0). */
  todo?: number
  todoType?: 0 | 1
  /** The kind of their contracts, where they have one, and what these are about. */
  contractType?: number
  grain?: string
}

const ways = [
  ['summerDetail', '夏季一口价', ContractKind.summerFixedPrice],
  ['futuresRepricingDetail', '基础价期货再点价', ContractKind.futuresSecondPricing],
  ['listRepricingDetail', '基础价挂牌再点价', ContractKind.listedSecondPricing],
  ['futuresPricingDetail', '期货点价', ContractKind.futuresPricing],
  ['returnDayListDetail', '回粮日挂牌价', undefined],
  ['summerFuturesDetail', '夏季期货点价', ContractKind.summerFutures],
] as const

export function headItems(summary: ReturnSummary | undefined): HeadItem[] {
  if (!summary) return []
  const items: HeadItem[] = []
  const { grainAttribute: grain, waitChooseCarNum = 0, waiChooseWeight = 0 } = summary
  if (waitChooseCarNum > 0) items.push({ type: '待选择结算方式', count: waitChooseCarNum, total: waiChooseWeight })
  for (const [field, type, contractType] of ways) {
    const cars: LoadSummary = summary[field] ?? {}
    const { grainDayPricingCount: toPrice, grainDaySettlementCount: toSettle, grainDayCount: count = 0, grainDayWeight: total = 0 } = cars
    if (!toPrice && !toSettle && !count && !total) continue
    items.push({ type, count, total, todo: toPrice || toSettle || 0, todoType: toPrice ? 1 : 0, contractType, grain })
  }
  // Whoever adds them up comes to what was delivered.
  const count = sub(add(0, summary.totalCarNum), ...items.map((item) => item.count))
  const total = sub(add(0, summary.totalGoodsWeight), ...items.map((item) => item.total))
  if (items.length && count > 0 && total > 0) items.push({ type: '其他结算方式', count, total })
  return items
}

/** Leads to where the cars of `item` are priced or settled, when it is clear which of the listed contracts is meant. */
export function wayOfItem(
  { contractType: kind, todoType, grain }: HeadItem,
  listed: ListedContract[],
  desk: CardActions,
): (() => unknown) | undefined {
  const own = listed.filter(({ type, grainAttribute }) => type === kind && grainAttribute === grain)
  const inForce = own.filter(({ showStatus }) => isCode(showStatus, 3))
  const only = (contracts: ListedContract[]) => (contracts.length === 1 ? contracts[0] : undefined)
  const asOnCard = (contract: ListedContract, button: string) =>
    contractCardBuilders[contract.type]?.(contract, desk).buttons?.find(({ name }) => name === button)?.onClick

  if (kind === ContractKind.futuresSecondPricing && todoType === 1) {
    for (const { summerOrderIncreasesApiDTOList = [] } of own) {
      const open = summerOrderIncreasesApiDTOList.filter(({ status }) => isCode(status, 3))
      if (open.length === 1) return () => navigateTo('/pages-autumn-order/futures-second/price-info', { id: open[0].extendId })
    }
  }
  if (kind === ContractKind.futuresSecondPricing && todoType === 0) {
    const contract = only(inForce.filter(({ showSettlementButton }) => isCode(showSettlementButton, 1)))
    // Who settles gives up more time for the other loads, and is asked first.
    if (contract) return asOnCard(contract, '结算')
  }
  const toPrice = todoType === 1 && only(inForce.filter(({ status }) => isCode(status, 8)))
  if (kind === ContractKind.listedSecondPricing && todoType === 1) {
    if (toPrice) return () => navigateTo('/pages-autumn-order/listed-second/price-apply', { contractNumber: toPrice.contractNumber })
    const toSettle = only(inForce.filter(({ showSettlementButton }) => isCode(showSettlementButton, 8)))
    if (toSettle) return () => navigateTo('/pages-autumn-order/listed-second/settlement-confirm', { id: toSettle.id })
  }
  // Its price follows futures: it is fixed where its own card leads.
  return kind === ContractKind.summerFutures && toPrice ? asOnCard(toPrice, '去点价') : undefined
}
