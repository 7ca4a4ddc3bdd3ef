// The card of a contract whose price follows futures. It is signed with a basis price and priced later; until then a price protection
// can be bought. In summer contracts the buttons open other pages, see `createSummerFuturesCard`.
import { getPriceListByContractNo } from '@/api/futures'
import { getOrderFuturesTrovellContract } from '@/api/optionQuote'
import { SignKind, createSubsidyRequest, signOrderFuturesContract } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import type { PageQuery } from '@/navigation'
import { trovellStatus } from '@/components/contract/contractStatus'
import { number } from '@/utils/format'
import { listOrEmpty, listToShow } from '@/utils/replies'
import {
  getAddOns,
  createAdvancePaymentButton,
  canChangePrice,
  canRevokePricing,
  formatIfPresent,
  isOneOf,
  fetchThenOpen,
  createRevokeButton,
  getStatusName,
  withoutFalsy,
} from './contractCard'
import type { AddOn, CardButton, CardRow, AddOnCard, CardActions, ContractListItem, ContractCardBuilder } from './contractCard'
import { createTrovellAddOnCard } from './trovellAddOnCard'

/**
 * What differs between the contracts that share `createFuturesCard`: their rows, their offers and
 * the pages behind their buttons. When a button appears is decided there, not by these options.
 */
export interface FuturesCardOptions {
  rows: CardRow[]
  sign: () => unknown
  /**
   * Come before the shared buttons, and only while `showStatus` is 3.
   */
  firstButtons?: CardButton[]
  /** Texts that suggest buying a price protection. Each is shown on a card of its own. */
  purchasePrompts: (string | false)[]
  /**
   * Called by the purchase prompts, and by the "Trovell" button if the contract has no price
   * protection yet.
   */
  buyProtection: () => unknown
  /** Additional query values for the page that lists the contract's price protections. */
  protectionListQuery: PageQuery
  /** Additional query values for the page that lists the contract's pricings. */
  pricingListQuery: PageQuery
  /**
   * Called only if the contract has no pricings yet and `isPricingAllowed` agrees.
   */
  openUnprotectedPricing: () => unknown
  /** Opens the page for pricing grain that has a price protection, or for changing its price. */
  openProtectedPricing: (record: AddOn, isChange: boolean) => unknown
  /**
   * Asked before grain is priced, a price is changed or a pricing is revoked, but not before
   * existing pricings are listed. Without this function, all of these are allowed.
   */
  isPricingAllowed?: () => Promise<boolean>
}

/**
 * A missing value becomes an empty text, whereas 0 is still formatted as a figure.
 */
export const createTonnesRow = (label: string, value?: number): CardRow => ({
  label: `${label}（吨）`,
  value: formatIfPresent(number, value),
})

export const createBasisRows = (contract: ContractListItem): CardRow[] => [
  { label: '品种', value: contract.grainAttribute },
  { label: '期货合约', value: contract.contractCode },
  { label: '基差价格（元/吨）', value: contract.contractPrice },
  createTonnesRow('签订数量', contract.contractedQuantity),
]

export const toProtectionQuery = ({ contractNumber, contractCode, grainAttribute }: ContractListItem): PageQuery => ({
  contractNumber,
  contractCode,
  grainAttribute,
})

/**
 * Builds the card from three sources: the contract's codes decide which buttons exist, `options`
 * supplies what they open, and `actions` handles subsidies and revoking. Add-on cards start with
 * the purchase prompts, followed by one card for each protection that was bought. `showStatus` 1
 * leaves only the signature, 3 gives the full set of buttons, and any other status gives none.
 */
export function createFuturesCard(contract: ContractListItem, actions: CardActions, options: FuturesCardOptions) {
  const { id, contractNumber, showStatus, showSettlementButton } = contract
  const { isPricingAllowed = async () => true } = options
  // Returns a handler, so permission is asked when the seller taps, not when the card is built.
  const priceProtectedGrain = (record: AddOn, isChange: boolean) => async () => {
    if (await isPricingAllowed()) await options.openProtectedPricing(record, isChange)
  }

  // Left-out texts are removed before the keys are numbered: if only the second prompt applies,
  // its key is "prompt 0".
  const purchasePrompts = withoutFalsy(...options.purchasePrompts).map((text, index): AddOnCard => ({
    key: `prompt ${index}`,
    title: '重要提示！',
    text,
    buttons: [{ name: '购买Trovell', onClick: options.buyProtection }],
  }))
  const protectionCards = getAddOns(contract, trovellStatus).map((record) => {
    // Changing a price needs everything that revoking needs, plus a `modificationCount` below 2.
    // The deadline is compared with the `systemTime` stored in the contract, so the result stays
    // the same until the card is built from newer data.
    const canRevoke = canRevokePricing(contract, record)
    return createTrovellAddOnCard(record, record.quantity, {
      open: () => navigateTo('/pages-settlement/settle-3/transport/detail', { id: record.id }),
      buttons: withoutFalsy<CardButton>(
        isOneOf(record.status, 1) && {
          name: '签署协议',
          isSellersTurn: true,
          onClick: () => actions.askSubsidy(createSubsidyRequest(SignKind.priceProtection, record)),
        },
        isOneOf(record.status, 3) && { name: '去点价', isSellersTurn: true, onClick: priceProtectedGrain(record, false) },
        canRevoke && createRevokeButton(record, '请确认是否撤销点价', actions, isPricingAllowed),
        canRevoke && canChangePrice(record) && { name: '改价', onClick: priceProtectedGrain(record, true) },
      ),
    })
  })

  // Serves both settlement buttons, and does nothing if the contract has no number.
  const settle = () => contractNumber && navigateTo('/pages-settlement/settle-3/index-settle', { contractNumber })
  const activeButtons: CardButton[] = [
    ...(options.firstButtons ?? []),
    createAdvancePaymentButton(contract),
    {
      name: 'Trovell',
      // The protections are fetched at each tap, so one bought since the card was built is found.
      // `listToShow` rejects a refused reply; otherwise it would look like an empty list and open
      // the purchase page.
      onClick: () =>
        fetchThenOpen(
          async () => listToShow(await getOrderFuturesTrovellContract({ contractNumber: contractNumber ?? '', status: '' })),
          (protections) => {
            if (!protections.length) return options.buyProtection()
            return navigateTo('/pages-settlement/settle-3/transport/index', {
              ...toProtectionQuery(contract),
              ...options.protectionListQuery,
            })
          },
        ),
    },
    {
      name: '去点价',
      // Looks for existing pricings first and opens their list, even when new pricing isn't
      // allowed at the moment. Only an empty list leads to the question of permission and then to
      // the page for pricing.
      onClick: () =>
        contractNumber &&
        fetchThenOpen(
          async () => listOrEmpty(await getPriceListByContractNo({ contractNumber, statusList: [1, 2, 5, 6, 7] })),
          async (pricings) => {
            if (pricings.length) return navigateTo('/pages-settlement/settle-3/offer/list', { contractNumber, ...options.pricingListQuery })
            return (await isPricingAllowed()) && options.openUnprotectedPricing()
          },
        ),
    },
    ...withoutFalsy<CardButton>(
      isOneOf(showSettlementButton, 1) && { name: '结算', isSellersTurn: true, onClick: settle },
      isOneOf(showSettlementButton, 2) && { name: '结算进度', onClick: settle },
    ),
  ]

  return {
    status: getStatusName(contract),
    open: () => navigateTo('/pages-settlement/settle-3/detail', { id }),
    rows: options.rows,
    addOnCards: [...purchasePrompts, ...protectionCards],
    buttons: isOneOf(showStatus, 1)
      ? [{ name: '签署协议', isSellersTurn: true, onClick: options.sign }]
      : isOneOf(showStatus, 3)
        ? activeButtons
        : [],
  }
}

/**
 * The rows follow the contract's progress: statuses 1 to 3 show delivery and deadlines, 3 also the
 * priced quantity, and 5 the settlement instead. Status 5, for example, has four basic rows, three
 * for the settlement and the storage location, eight in all.
 */
function getRows(contract: ContractListItem): CardRow[] {
  const { showStatus } = contract
  const delivery: CardRow[] = [
    createTonnesRow('已交付数量', contract.deliveredQuantity),
    createTonnesRow('待交付数量', contract.undeliveredQuantity),
    { label: '送粮截止日期', value: contract.deliveryDeadlineStr },
    { label: '点价截止日期', value: contract.pricingDeadline },
  ]
  const settlement = [
    createTonnesRow('结算数量', contract.settlementWeight),
    { label: '结算金额（元）', value: formatIfPresent(number, contract.settlementAmount) },
    { label: '预付款（元）', value: formatIfPresent(number, contract.advancePaymentAmount) },
  ]
  return [
    ...createBasisRows(contract),
    ...(isOneOf(showStatus, 1, 2, 3) ? delivery : []),
    ...(isOneOf(showStatus, 3) ? [{ label: '已点价数量（吨）', value: contract.pricedQuantity }] : []),
    ...(isOneOf(showStatus, 5) ? settlement : []),
    { label: '库点', value: contract.storageLocation },
  ]
}

/**
 * Missing quantities count as 0 and bring no prompt. If both quantities are above 0, two prompts
 * appear, and both open the same purchase page. The button for delaying the delivery is left out
 * while the delay application has status 4.
 */
export const createFuturesPricingCard: ContractCardBuilder = (contract, actions) => {
  const { contractNumber, notBuyIncreasesQuantity = 0, renewalIncreasesQuantity = 0 } = contract
  const openPricingPage = (query: PageQuery) => navigateTo('/pages-settlement/settle-3/offer/apply', query)
  return createFuturesCard(contract, actions, {
    rows: getRows(contract),
    sign: () => signOrderFuturesContract(contract),
    firstButtons: isOneOf(contract.basisDelayApplyDTO?.status, 4)
      ? []
      : [{ name: '延期交货', onClick: () => actions.delayDelivery(contract) }],
    purchasePrompts: [
      notBuyIncreasesQuantity > 0 && `此合同有${notBuyIncreasesQuantity}吨未进行Trovell保障，有下跌风险`,
      renewalIncreasesQuantity > 0 && `此合同尚有${renewalIncreasesQuantity}吨未进行Trovell保障，有下跌风险`,
    ],
    buyProtection: () => navigateTo('/pages-settlement/settle-3/transport/apply', toProtectionQuery(contract)),
    protectionListQuery: {},
    pricingListQuery: {},
    openUnprotectedPricing: () => openPricingPage({ contractNumber }),
    // The record's numbers change roles in the query: its `associatedContractNumber` is sent as
    // `contractNumber`, and its own `contractNumber` as `deliveryId`. A record with "N" and "N-1"
    // thus opens the page with contract "N" and delivery "N-1".
    openProtectedPricing: (record, isChange) => {
      const { associatedContractNumber, contractNumber: deliveryId, pricingNumber, pricing: pricingPrice } = record
      // Without these numbers the tap does nothing. A change also needs the number of the pricing;
      // for a first pricing, spreading `false` below adds no fields to the query.
      if (!associatedContractNumber || !deliveryId || (isChange && !pricingNumber)) return
      openPricingPage({ contractNumber: associatedContractNumber, deliveryId, ...(isChange && { pricingNumber, pricingPrice }) })
    },
  })
}
