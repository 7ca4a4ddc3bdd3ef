// A summer contract whose price follows futures. It is priced only while these are traded.
import { canFuturesPricing } from '@/flows/canFuturesPricing'
import { confirmOrder } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import type { PageQuery } from '@/navigation'
import { SettlementMethod } from '@/utils/enums'
import { number } from '@/utils/format'
import { depositButton, formatIfPresent, isCode, withoutFalsy } from './contractCard'
import type { AddOn, CardButton, CardRow, ListedContract, ContractCardBuilder } from './contractCard'
import { basisRows, createFuturesCard, protectionQuery, tonnesRow } from './futuresPricing'

function rowsOf(contract: ListedContract): CardRow[] {
  const deposit = [
    { label: '已缴纳保证金（元）', value: formatIfPresent(number, contract.paidDepositAmount) },
    { label: '待追缴保证金（元）', value: formatIfPresent(number, contract.pendingPaymentDepositAmount) },
  ]
  const delivery = [
    tonnesRow('已交付数量', contract.deliveredQuantity),
    tonnesRow('待交付数量', contract.undeliveredQuantity),
    ...deposit,
    { label: '点价截止日期', value: contract.pricingDeadline },
    { label: '已点价数量（吨）', value: contract.pricedQuantity },
  ]
  return [
    ...basisRows(contract),
    ...(isCode(contract.showStatus, 1, 2) ? deposit : isCode(contract.showStatus, 3, 5) ? delivery : []),
    { label: '送粮截止日期', value: contract.deliveryDeadlineStr },
    { label: '库点', value: contract.storageLocation },
  ]
}

const pricingPage = (query: PageQuery) => navigateTo('/pages-settlement/settle-3/offer/apply-for-summer-futures', query)

type Covered = Pick<AddOn, 'associatedContractNumber' | 'contractNumber' | 'pricingNumber' | 'pricing' | 'settlementType'>

/** To the price of what a protection covers, or to the change of that price. */
export function openProtectedPricing(record: Covered, change = false): unknown {
  const { associatedContractNumber, contractNumber: deliveryId = '', pricingNumber, pricing: pricingPrice } = record
  if (!associatedContractNumber || (change && !pricingNumber)) return undefined
  const own = change ? { pricingNumber, pricingPrice } : { settlementType: record.settlementType }
  return pricingPage({ contractNumber: associatedContractNumber, deliveryId, ...own, operationType: 1, type: 1 })
}

/** To the price of what no protection covers. */
export const openUnprotectedPricing = (contractNumber: PageQuery[string]) =>
  pricingPage({ contractNumber, settlementType: SettlementMethod.summerFutures })

export const summerFutures: ContractCardBuilder = (contract, desk) => {
  const { id, contractNumber, notBuyIncreasesQuantity = 0 } = contract
  return createFuturesCard(contract, desk, {
    rows: rowsOf(contract),
    sign: () => confirmOrder(contract),
    first: withoutFalsy<CardButton>(depositButton(contract)),
    prompts: [notBuyIncreasesQuantity > 100 && `此合同有${notBuyIncreasesQuantity}吨未进行Trovell保障，可购买Trovell对冲风险`],
    protect: () =>
      navigateTo('/pages-settlement/settle-3/transport/apply-for-summer-futures', { contractId: id, ...protectionQuery(contract) }),
    protections: { isSummerFutures: 1, id },
    pricings: { settlementType: SettlementMethod.summerFutures },
    price: () => openUnprotectedPricing(contractNumber),
    priceCovered: openProtectedPricing,
    mayPrice: canFuturesPricing,
  })
}
