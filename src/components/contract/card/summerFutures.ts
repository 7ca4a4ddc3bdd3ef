// The card of a summer contract whose price follows futures. It can be priced only during futures trading.
import { canFuturesPricing } from '@/flows/canFuturesPricing'
import { confirmOrder } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import type { PageQuery } from '@/navigation'
import { SettlementMethod } from '@/utils/enums'
import { number } from '@/utils/format'
import { createDepositButton, formatIfPresent, isOneOf, withoutFalsy } from './contractCard'
import type { AddOn, CardButton, CardRow, ContractListItem, ContractCardBuilder } from './contractCard'
import { createBasisRows, createFuturesCard, toProtectionQuery, createTonnesRow } from './futuresPricing'

/**
 * The middle rows follow `showStatus`: 1 and 2 add the two deposit rows, 3 and 5 add the six of
 * `delivery`, other codes add none. Basis rows, delivery deadline and depot are there in each
 * case.
 */
function getRows(contract: ContractListItem): CardRow[] {
  const deposit = [
    { label: '已缴纳保证金（元）', value: formatIfPresent(number, contract.paidDepositAmount) },
    { label: '待追缴保证金（元）', value: formatIfPresent(number, contract.pendingPaymentDepositAmount) },
  ]
  // Already contains the deposit rows, so only one of the two lists may be used; spreading both
  // would show the deposits twice.
  const delivery = [
    createTonnesRow('已交付数量', contract.deliveredQuantity),
    createTonnesRow('待交付数量', contract.undeliveredQuantity),
    ...deposit,
    { label: '点价截止日期', value: contract.pricingDeadline },
    { label: '已点价数量（吨）', value: contract.pricedQuantity },
  ]
  return [
    ...createBasisRows(contract),
    ...(isOneOf(contract.showStatus, 1, 2) ? deposit : isOneOf(contract.showStatus, 3, 5) ? delivery : []),
    { label: '送粮截止日期', value: contract.deliveryDeadlineStr },
    { label: '库点', value: contract.storageLocation },
  ]
}

const openPricingPage = (query: PageQuery) => navigateTo('/pages-settlement/settle-3/offer/apply-for-summer-futures', query)

type PriceProtection = Pick<AddOn, 'associatedContractNumber' | 'contractNumber' | 'pricingNumber' | 'pricing' | 'settlementType'>

/** Opens the page for pricing grain that has a price protection, or for changing its price. */
export function openProtectedPricing(record: PriceProtection, isChange = false): unknown {
  // The protection's own `contractNumber` travels as `deliveryId`, while
  // `associatedContractNumber` names the contract to be priced.
  const { associatedContractNumber, contractNumber: deliveryId = '', pricingNumber, pricing: pricingPrice } = record
  // Without these numbers no page opens and the click has no effect. A first pricing needs no
  // `pricingNumber`.
  if (!associatedContractNumber || (isChange && !pricingNumber)) return undefined
  // A change sends the existing pricing's number and price; a first pricing sends the record's
  // settlement type instead.
  const pricingValues = isChange ? { pricingNumber, pricingPrice } : { settlementType: record.settlementType }
  return openPricingPage({ contractNumber: associatedContractNumber, deliveryId, ...pricingValues, operationType: 1, type: 1 })
}

/**
 * Sends no `deliveryId`, and the settlement method is fixed here rather than read from a record.
 */
export const openUnprotectedPricing = (contractNumber: PageQuery[string]) =>
  openPricingPage({ contractNumber, settlementType: SettlementMethod.summerFutures })

/**
 * Hands rows, texts and page openers to `createFuturesCard`, which returns the finished card.
 */
export const createSummerFuturesCard: ContractCardBuilder = (contract, actions) => {
  // A missing quantity counts as 0. The purchase prompt needs more than 100 tonnes: 100 leaves
  // `false` in the list, 110 gives the text.
  const { id, contractNumber, notBuyIncreasesQuantity = 0 } = contract
  return createFuturesCard(contract, actions, {
    rows: getRows(contract),
    sign: () => confirmOrder(contract),
    firstButtons: withoutFalsy<CardButton>(createDepositButton(contract)),
    purchasePrompts: [notBuyIncreasesQuantity > 100 && `此合同有${notBuyIncreasesQuantity}吨未进行Trovell保障，可购买Trovell对冲风险`],
    buyProtection: () =>
      navigateTo('/pages-settlement/settle-3/transport/apply-for-summer-futures', { contractId: id, ...toProtectionQuery(contract) }),
    protectionListQuery: { isSummerFutures: 1, id },
    pricingListQuery: { settlementType: SettlementMethod.summerFutures },
    openUnprotectedPricing: () => openUnprotectedPricing(contractNumber),
    openProtectedPricing,
    isPricingAllowed: canFuturesPricing,
  })
}
