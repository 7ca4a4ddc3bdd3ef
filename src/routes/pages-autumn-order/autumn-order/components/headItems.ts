// Groups the delivered loads of one grain by settlement method, and finds the page on which a group is priced or settled.
import type { LoadSummary, DeliverySummary } from '@/api/summerOrder'
import { isOneOf } from '@/components/contract/card/contractCard'
import type { CardActions, ContractListItem } from '@/components/contract/card/contractCard'
import { contractCardBuilders } from '@/components/contract/card/contractCardBuilders'
import { navigateTo } from '@/navigation'
import { add, sub } from '@/utils/decimal'
import { ContractKind } from '@/utils/enums'

export interface HeadItem {
  /** Name of the settlement method. */
  method: string
  /** Number of loads. */
  loadCount: number
  tonnes: number
  /** Number of loads that wait: for a price if `todoType` is 1, for their settlement if it is 0. */
  waitingLoadCount?: number
  todoType?: 0 | 1
  /** Kind of the contract under which the loads were delivered; missing if they have no contract. */
  contractType?: number
  grain?: string
}

const settlementMethods = [
  ['summerDetail', '夏季一口价', ContractKind.summerFixedPrice],
  ['futuresRepricingDetail', '基础价期货再点价', ContractKind.futuresSecondPricing],
  ['listRepricingDetail', '基础价挂牌再点价', ContractKind.listedSecondPricing],
  ['futuresPricingDetail', '期货点价', ContractKind.futuresPricing],
  ['returnDayListDetail', '回粮日挂牌价', undefined],
  ['summerFuturesDetail', '夏季期货点价', ContractKind.summerFutures],
] as const

export function headItems(summary: DeliverySummary | undefined): HeadItem[] {
  if (!summary) return []
  const items: HeadItem[] = []
  const { grainAttribute: grain, waitChooseCarNum = 0, waiChooseWeight = 0 } = summary
  if (waitChooseCarNum > 0) items.push({ method: '待选择结算方式', loadCount: waitChooseCarNum, tonnes: waiChooseWeight })
  for (const [field, method, contractType] of settlementMethods) {
    const loadSummary: LoadSummary = summary[field] ?? {}
    const {
      grainDayPricingCount: loadsToPrice,
      grainDaySettlementCount: loadsToSettle,
      grainDayCount: loadCount = 0,
      grainDayWeight: tonnes = 0,
    } = loadSummary
    if (!loadsToPrice && !loadsToSettle && !loadCount && !tonnes) continue
    items.push({
      method,
      loadCount,
      tonnes,
      waitingLoadCount: loadsToPrice || loadsToSettle || 0,
      todoType: loadsToPrice ? 1 : 0,
      contractType,
      grain,
    })
  }
  // Add the remaining loads, so that the items add up to everything that was delivered.
  const loadCount = sub(add(0, summary.totalCarNum), ...items.map((item) => item.loadCount))
  const tonnes = sub(add(0, summary.totalGoodsWeight), ...items.map((item) => item.tonnes))
  if (items.length && loadCount > 0 && tonnes > 0) items.push({ method: '其他结算方式', loadCount, tonnes })
  return items
}

/** Returns a function that opens the page for pricing or settling these loads. Undefined if they may belong to several contracts. */
export function findItemAction(
  { contractType: kind, todoType, grain }: HeadItem,
  listedContracts: ContractListItem[],
  cardActions: CardActions,
): (() => unknown) | undefined {
  const matchingContracts = listedContracts.filter(({ type, grainAttribute }) => type === kind && grainAttribute === grain)
  const activeContracts = matchingContracts.filter(({ showStatus }) => isOneOf(showStatus, 3))
  const getOnlyContract = (contracts: ContractListItem[]) => (contracts.length === 1 ? contracts[0] : undefined)
  const findCardAction = (contract: ContractListItem, button: string) =>
    contractCardBuilders[contract.type]?.(contract, cardActions).buttons?.find(({ name }) => name === button)?.onClick

  if (kind === ContractKind.futuresSecondPricing && todoType === 1) {
    for (const { summerOrderIncreasesApiDTOList = [] } of matchingContracts) {
      const pricedByFutures = summerOrderIncreasesApiDTOList.filter(({ status }) => isOneOf(status, 3))
      if (pricedByFutures.length === 1)
        return () => navigateTo('/pages-autumn-order/futures-second/price-info', { id: pricedByFutures[0].extendId })
    }
  }
  if (kind === ContractKind.futuresSecondPricing && todoType === 0) {
    const contract = getOnlyContract(activeContracts.filter(({ showSettlementButton }) => isOneOf(showSettlementButton, 1)))
    // Use the button of the contract card. It asks for confirmation, because settling ends the pricing period of all other loads.
    if (contract) return findCardAction(contract, '结算')
  }
  const contractToPrice = todoType === 1 && getOnlyContract(activeContracts.filter(({ status }) => isOneOf(status, 8)))
  if (kind === ContractKind.listedSecondPricing && todoType === 1) {
    if (contractToPrice)
      return () => navigateTo('/pages-autumn-order/listed-second/price-apply', { contractNumber: contractToPrice.contractNumber })
    const contractToSettle = getOnlyContract(activeContracts.filter(({ showSettlementButton }) => isOneOf(showSettlementButton, 8)))
    if (contractToSettle) return () => navigateTo('/pages-autumn-order/listed-second/settlement-confirm', { id: contractToSettle.id })
  }
  // Summer contracts whose price follows futures have a pricing page of their own, which the contract card opens.
  return kind === ContractKind.summerFutures && contractToPrice ? findCardAction(contractToPrice, '去点价') : undefined
}
