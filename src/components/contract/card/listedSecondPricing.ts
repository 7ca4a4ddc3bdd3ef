// The card of a second pricing: a paid option to price delivered grain again later. Here the new price is the depot's listed price.
import { SignKind, createSubsidyRequest } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import { number } from '@/utils/format'
import { createAdvancePaymentButton, formatIfPresent, isOneOf, getStatusName, withoutFalsy } from './contractCard'
import type { CardButton, CardRow, ContractCardBuilder } from './contractCard'

/**
 * Two codes work together here. `showStatus` separates signing (1) from the active contract (3),
 * while `status` adds finer steps: 8 for pricing and the advance payment, 9 for the row with the
 * average price. The settlement buttons depend on no particular `status`.
 */
export const createListedSecondPricingCard: ContractCardBuilder = (contract, actions) => {
  // A missing, empty or 0 `showSettlementButton` lets 去点价 through, since `Number` turns these into
  // NaN or 0. With 1 the seller sees 结算 and with 2 结算进度, so pricing and settling are never offered
  // together.
  const { id, contractNumber, status, showStatus, showSettlementButton } = contract
  const isActive = isOneOf(showStatus, 3)
  // Both settlement buttons open the same page; only their name and `isSellersTurn` differ.
  const settle = () => navigateTo('/pages-autumn-order/listed-second/settlement-confirm', { id })
  return {
    status: getStatusName(contract),
    open: () => navigateTo('/pages-autumn-order/listed-second/index-details', { id }),
    rows: withoutFalsy<CardRow>(
      { label: '品种', value: contract.grainAttribute },
      { label: '平均挂牌价（元/公斤）', value: contract.avgListPrice },
      { label: '签订数量（吨）', value: formatIfPresent(number, contract.contractedQuantity) },
      { label: '定价成本（元/吨）', value: contract.priceCost },
      { label: '定价成本补贴（元）', value: formatIfPresent(number, contract.orderScoreDeduction) },
      isOneOf(status, 9) && { label: '平均点价价格（元/吨）', value: contract.avgPricingPrice },
      { label: '再点价截止日期', value: contract.pricingDeadline },
      { label: '库点', value: contract.storageLocation },
    ),
    buttons: withoutFalsy<CardButton>(
      isOneOf(showStatus, 1) && {
        name: '签署协议',
        isSellersTurn: true,
        onClick: () => actions.askSubsidy(createSubsidyRequest(SignKind.listedSecondPricing, contract)),
      },
      isActive && isOneOf(status, 8) && createAdvancePaymentButton(contract, true),
      isActive &&
        isOneOf(status, 8) &&
        !Number(showSettlementButton) &&
        isOneOf(contract.showPricingButton, 1) && {
          name: '去点价',
          isSellersTurn: true,
          // This page is opened by contract number, unlike the detail and settlement pages, which
          // take `id`.
          onClick: () => navigateTo('/pages-autumn-order/listed-second/price-apply', { contractNumber }),
        },
      isActive && isOneOf(showSettlementButton, 1) && { name: '结算', isSellersTurn: true, onClick: settle },
      isActive && isOneOf(showSettlementButton, 2) && { name: '结算进度', onClick: settle },
    ),
  }
}
