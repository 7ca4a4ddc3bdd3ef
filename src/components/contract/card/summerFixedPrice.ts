// The card of a summer contract at a fixed price. The seller can buy Plumyr for it, an add-on that pays when prices rise.
import type { ProtectionRecord } from '@/api/optionQuote'
import { SignKind, confirmOrder, createSubsidyRequest } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import { plumyrStatus } from '@/components/contract/contractStatus'
import { amount, number } from '@/utils/format'
import {
  getAddOns,
  createAdvancePaymentButton,
  canChangePrice,
  canRevokePricing,
  createCancelButton,
  createDepositButton,
  formatIfPresent,
  isOneOf,
  createRevokeButton,
  getStatusName,
  createSubsidyRows,
  withoutFalsy,
} from './contractCard'
import type { AddOn, CardButton, CardRow, AddOnCard, CardActions, ContractListItem, ContractCardBuilder } from './contractCard'

// Codes of the contract's `status`.
const signedStates = '0 1 2 3 4 5 6 7 8 10'.split(' ')
/**
 * Compared as texts. Both codes are also in `signedStates`, so a delivering contract shows its
 * deposit rows and delivery deadline too.
 */
const deliveringStates = ['8', '10']
/**
 * Shares no code with `signedStates`: the deducted deposit replaces the paid and pending ones and
 * never stands beside them.
 */
const endedStates = ['15', '16']

/** Creates the rows that apply in the contract's state. */
export function createFixedPriceRows(contract: ContractListItem, hidesPrices = false): CardRow[] {
  // Hidden prices become '--' whatever the value is, so even a missing price looks hidden.
  const formatPrice = (value?: number) => (hidesPrices ? '--' : formatIfPresent(amount, value))
  const formatTonnes = (value?: number) => formatIfPresent(number, value)
  // The third entry lists the states in which a row applies. Without it the row is shown in every
  // state, even with an unknown or missing status.
  const rows: [label: string, value: CardRow['value'], states?: string[]][] = [
    ['品种', contract.grainAttribute],
    ['一口价价格（元/吨）', formatPrice(contract.contractPrice)],
    ['签订数量（吨）', formatTonnes(contract.contractedQuantity)],
    ['已交付数量（吨）', formatTonnes(contract.deliveredQuantity), deliveringStates],
    ['待交付数量（吨）', formatTonnes(contract.undeliveredQuantity), deliveringStates],
    ['已缴纳保证金（元）', formatPrice(contract.paidDepositAmount), signedStates],
    ['待追缴保证金（元）', formatPrice(contract.pendingPaymentDepositAmount), signedStates],
    ['扣除保证金（元）', formatIfPresent(amount, contract.amount3), endedStates],
    ['送粮截止日期', contract.deliveryDeadlineStr, signedStates],
    ['库点', contract.storageLocation],
  ]
  // The state lists hold texts, hence `String`. Status 8 keeps nine of the ten rows, all but
  // 扣除保证金. Status 15 keeps five: the four without states, and 扣除保证金. Status 9 is in none of the
  // lists and leaves just those four.
  return rows.filter(([, , states]) => !states || states.includes(String(contract.status))).map(([label, value]) => ({ label, value }))
}

/** Creates the small card of a Plumyr add-on. It shows the add-on's terms, or the seller's gain after the pricing. */
export const createPlumyrAddOnCard = (record: AddOn, heading: Pick<AddOnCard, 'title' | 'iconUrl'>, buttons: CardButton[]): AddOnCard => ({
  key: record.id,
  ...heading,
  rows: isOneOf(record.status, 6)
    ? [{ label: 'Plumyr收益', value: record.settlementPrice, unit: '元/吨' }, ...createSubsidyRows(record)]
    : [
        { label: '基准价', value: record.basePrice, unit: '元/吨' },
        { label: '数量', value: record.quantity, unit: '吨' },
        { label: '截止日', value: record.deadlineStr },
      ],
  open: () => navigateTo('/pages-summer-order/plumyr/detail', { id: record.id }),
  buttons,
})

/** Creates the buttons for a Plumyr add-on's current state. */
export function createPlumyrButtons(
  contract: Pick<ContractListItem, 'systemTime'>,
  record: ProtectionRecord,
  actions: Pick<CardActions, 'revokePricing' | 'askSubsidy'>,
  revokeQuestion: string,
  buttonTexts = { sign: '签署协议', revoke: '撤销', change: '修改' },
): CardButton[] {
  const { id, status } = record
  // Returns a click handler, so it has to be called while the button is built. A record without an
  // id gives a button that does nothing. `modify` stays undefined for a first pricing.
  const openPricing = (modify?: true) => () => id && navigateTo('/pages-summer-order/plumyr/price/index', { id, modify })
  // Governs both the revoke and the change button. The revoke button comes from the shared helper,
  // and `name` after the spread replaces its text with the caller's.
  const canRevoke = canRevokePricing(contract, record)
  return withoutFalsy(
    isOneOf(status, 1) && {
      name: buttonTexts.sign,
      isSellersTurn: true,
      // Passes the add-on's record, not the contract, so it is the add-on that gets signed.
      onClick: () => actions.askSubsidy(createSubsidyRequest(SignKind.incomeAddOn, record)),
    },
    isOneOf(status, 3) && { name: '去点价', isSellersTurn: true, onClick: openPricing() },
    canRevoke && { ...createRevokeButton(record, revokeQuestion, actions), name: buttonTexts.revoke },
    canRevoke && canChangePrice(record) && { name: buttonTexts.change, onClick: openPricing(true) },
  )
}

/**
 * The reminder on the contract's card passes 0 for `renewal`.
 */
export const openPlumyrPurchase = ({ id }: Pick<ContractListItem, 'id'>, renewal: 0 | 1) =>
  navigateTo('/pages-summer-order/plumyr/apply', { id, renewal })

/**
 * Builds the status and rows first, since these are all that a special contract gets, then adds
 * the detail page, add-on cards and buttons for the others.
 */
export const createSummerFixedPriceCard: ContractCardBuilder = (contract, actions) => {
  // A missing quantity counts as 0 and brings up no purchase reminder.
  const { id, contractNumber, showStatus, showSettlementButton, notBuyIncreasesQuantity = 0 } = contract
  /** Special contracts have a remark. Their cards show neither prices nor buttons. */
  const isSpecial = !!contract.specialBusinessTypeRemark
  const addOns = getAddOns(contract, plumyrStatus)
  const settle = () => navigateTo('/pages-summer-order/settle/confirm', { id })
  // Once this holds, the purchase reminder disappears, the add-on list gets `canBuy` as false, and
  // 结算 gives way to 结算进度.
  const isSettling = isOneOf(showSettlementButton, 2)

  const card = {
    status: getStatusName(contract),
    rows: createFixedPriceRows(contract, isSpecial),
  }
  // Leaving here also omits `open`, so a special card links to no detail page. Anything such a
  // card must not show has to be added below this line.
  if (isSpecial) return card

  const plumyrCards = addOns.map((record) =>
    createPlumyrAddOnCard(
      record,
      { title: `Plumyr-${record.statusDesc}` },
      createPlumyrButtons(contract, record, actions, '是否撤销该Plumyr点价申请'),
    ),
  )
  return {
    ...card,
    open: () => navigateTo('/pages-summer-order/order-sign/sign/detail', { id }),
    addOnCards: withoutFalsy(
      notBuyIncreasesQuantity > 0 &&
        !isSettling && {
          key: 'buy',
          title: '重要提示！',
          text: `此合同尚有${notBuyIncreasesQuantity}吨未进行Plumyr保障，可购买Plumyr对冲粮价上涨`,
          buttons: [{ name: '购买Plumyr', onClick: () => openPlumyrPurchase(contract, 0) }],
        },
      ...plumyrCards,
    ),
    buttons: withoutFalsy<CardButton>(
      isOneOf(showStatus, 1) && createCancelButton(contract, actions),
      isOneOf(showStatus, 1) && {
        name: '签 署',
        isSellersTurn: true,
        onClick: () => confirmOrder(contract),
      },
      isOneOf(showStatus, 3) && isOneOf(showSettlementButton, 1) && { name: '结算', isSellersTurn: true, onClick: settle },
      isOneOf(showStatus, 3) && isSettling && { name: '结算进度', onClick: settle },
      isOneOf(showStatus, 3, 5) && createAdvancePaymentButton(contract, true),
      createDepositButton(contract),
      addOns.length > 0 && {
        name: 'Plumyr详情',
        // The button exists only if the contract has an add-on. `canBuy` depends on
        // `renewalIncreasesQuantity`: 50 tonnes and no settlement under way give true, a missing
        // quantity gives false.
        onClick: () =>
          navigateTo('/pages-summer-order/plumyr/list', {
            contractNumber,
            id,
            canBuy: (contract.renewalIncreasesQuantity ?? 0) > 0 && !isSettling,
          }),
      },
    ),
  }
}
