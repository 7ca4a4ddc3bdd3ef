// The card of a second pricing: a paid option to price delivered grain again later. Here the new price follows futures.
import type { OrderContract } from '@/api/summerOrder'
import { navigateTo } from '@/navigation'
import { SignKind, createSubsidyRequest, needsBasePriceChoice, openBasePriceChoice } from '@/flows/contractSign'
import { trovellStatus } from '@/components/contract/contractStatus'
import { number } from '@/utils/format'
import {
  getAddOns,
  createAdvancePaymentButton,
  canChangePrice,
  canRevokePricing,
  formatIfPresent,
  isOneOf,
  createRevokeButton,
  getStatusName,
  withoutFalsy,
} from './contractCard'
import type { AddOn, CardButton, ContractCard, ContractListItem, ContractCardBuilder } from './contractCard'
import { createTrovellAddOnCard } from './trovellAddOnCard'

/** Whether the deadline for pricing can be extended for some loads. This is possible until the seller settles. */
export const canExtendPricing = ({ renewalIncreasesQuantity = 0, canRenewal }: OrderContract) => renewalIncreasesQuantity > 0 && !canRenewal

/**
 * Takes the place of the normal card while the base price is still to be chosen. Base price and
 * pricing deadline are fixed texts here, and there is no `open` and no add-on card, so the button
 * is the card's one way on.
 */
function createBasePriceChoiceCard(contract: ContractListItem): ContractCard {
  return {
    status: '待选择',
    title: '期货再点价',
    rows: [
      { label: '品种', value: contract.grainAttribute },
      { label: '平均挂牌价（元/吨）', value: formatIfPresent(number, contract.avgListPrice) },
      { label: '基准价', value: '待选择' },
      { label: '再点价截止日期', value: '待选择' },
      { label: '库点', value: contract.storageLocation },
    ],
    buttons: [{ name: '去选择合约及基准价', isSellersTurn: true, onClick: () => openBasePriceChoice(contract) }],
  }
}

/**
 * Computes everything from the contract at the moment the card is built. The button handlers only
 * close over those values, so a changed contract needs a newly built card.
 */
export const createFuturesSecondPricingCard: ContractCardBuilder = (contract, actions) => {
  // Must stay ahead of the rest, or a contract that still needs its base price would get the
  // normal rows, detail page and buttons.
  if (needsBasePriceChoice(contract)) return createBasePriceChoiceCard(contract)

  const { id, contractNumber, showStatus, showSettlementButton, renewalIncreasesQuantity } = contract
  // Decides two things that have to agree: the reminder with the extension button, and whether 结算
  // asks first. With 30 extendable tonnes and no `canRenewal` both happen; with 0 or a missing
  // quantity neither does.
  const canExtend = canExtendPricing(contract)
  const settle = () => navigateTo('/pages-autumn-order/futures-second/settlement-confirm', { id })

  // An extension is signed under its `extendId`. Destructuring takes that value out as `id`, and
  // `id` after the spread replaces the record's own: `{ id: '7', extendId: '9' }` gives a row with
  // id '9' and no `extendId`. A missing `extendId` becomes an empty text.
  const signExtension = ({ extendId: id = '', ...record }: AddOn) =>
    actions.askSubsidy({ type: SignKind.futuresSecondPricing, scoreParams: { id, type: 5 }, row: { ...record, id } })
  const protectionCards = getAddOns(contract, trovellStatus).map((record) => {
    // Serves both 去点价 and 修改, so the page gets the same query for a first pricing and for a
    // change.
    const openPricing = () => navigateTo('/pages-autumn-order/futures-second/price-info', { id: record.extendId })
    // 修改 needs this as well as `canChangePrice`, so a pricing that can't be revoked can't be
    // changed from the card either.
    const canRevoke = canRevokePricing(contract, record)
    return createTrovellAddOnCard(record, record.pureWeight, {
      open: () => navigateTo('/pages-autumn-order/futures-second/settlement-details', { id: record.extendId }),
      buttons: withoutFalsy<CardButton>(
        // A price protection that was bought together with the contract has no sign button: the contract's own button signs both.
        isOneOf(record.status, 1) &&
          !isOneOf(record.firstPurchaseFlag, 1) && { name: '签署协议', isSellersTurn: true, onClick: () => signExtension(record) },
        isOneOf(record.status, 3) && { name: '去点价', isSellersTurn: true, onClick: openPricing },
        canRevoke && createRevokeButton(record, '请确认是否撤销点价', actions),
        canRevoke && canChangePrice(record) && { name: '修改', onClick: openPricing },
      ),
    })
  })

  return {
    status: getStatusName(contract),
    open: () => navigateTo('/pages-autumn-order/futures-second/index-details', { id }),
    rows: [
      { label: '品种', value: contract.grainAttribute },
      { label: '平均挂牌价（元/吨）', value: contract.avgListPrice },
      { label: '签订数量（吨）', value: contract.contractedQuantity },
      { label: '再点价截止日期', value: contract.pricingDeadline },
      { label: '库点', value: contract.storageLocation },
    ],
    addOnCards: withoutFalsy(
      canExtend && {
        key: 'renew',
        title: '重要提示！',
        text: `此合同有${renewalIncreasesQuantity}吨可延长点价周期，您可操作续期或者发起结算`,
        buttons: [
          { name: '延长点价期', onClick: () => navigateTo('/pages-autumn-order/futures-second/selection-car', { contractNumber }) },
        ],
      },
      ...protectionCards,
    ),
    buttons: withoutFalsy<CardButton>(
      isOneOf(showStatus, 1) && {
        name: '签署协议',
        isSellersTurn: true,
        // The flag comes after the spread, so the request carries 1 whatever the contract holds.
        onClick: () => actions.askSubsidy(createSubsidyRequest(SignKind.futuresSecondPricing, { ...contract, firstPurchaseFlag: 1 })),
      },
      isOneOf(showStatus, 3) &&
        isOneOf(showSettlementButton, 1) && {
          name: '结算',
          isSellersTurn: true,
          // With tonnes left to extend, the seller is asked first; otherwise the settlement page
          // opens at once. 结算进度 skips the question in both cases.
          onClick: () => (canExtend ? actions.askToSettleOrExtend(contract) : settle()),
        },
      isOneOf(showStatus, 3) && isOneOf(showSettlementButton, 2) && { name: '结算进度', onClick: settle },
      isOneOf(showStatus, 3) && createAdvancePaymentButton(contract, true),
    ),
  }
}
