// Rules for combining warehouse receipts in one loan: same agreement, same storage place, and no more than the credit line covers.
import { UserError } from '@/utils/userError'
import { add, div } from '@/utils/decimal'
import { CREDIT_USED_UP } from '@/utils/loans'
import type { Collateral } from './loanCollateral'
import { getLoanAmountForValue, getTotalValue } from './loanProduct'

type Id = Collateral['id']

export interface ChoiceRules {
  CreditFree: boolean
  /** Remaining credit in yuan. */
  canLoanAmount: number
  pledgeRate: number
  /** Whether the lender accepts only one receipt per loan. */
  onlyOneReceipt?: boolean
  /** Maximum amount per loan in yuan. */
  maxAmount?: number
}

export interface ReceiptChoice {
  /** Ids of the selected receipts. */
  tickedIds: Id[]
  /** Whether the user tapped "全选" (select all), but only some receipts could be selected. */
  leavesOutReceipts: boolean
  /** Message for the user about the selection. */
  tips: string
}

export const createEmptyChoice = (): ReceiptChoice => ({ tickedIds: [], leavesOutReceipts: false, tips: '' })

const CREDIT_LIMIT_REACHED_TEXT = '您选择的仓单对应可借款金额已大于或等于可用额度，如继续借款请点击“确定”'
const PARTLY_SELECTED_TEXT = '您选择的仓单对应可借款金额已大于可用额度，为避免仓单浪费，已为您部分选择仓单，您可以继续手动选择仓单'

export const formatMaxAmount = (maxAmount: number) => `${div(maxAmount, 10_000)}万元`
const getMaxAmountError = (maxAmount: number) => `申请借款金额不能超过${formatMaxAmount(maxAmount)}！`

/** Returns how much can be borrowed on the receipts, in yuan. Receipts without a value count as 0. */
const getKnownLoanAmount = (receipts: Collateral[], pledgeRate: number) =>
  getLoanAmountForValue(add(...receipts.map(({ actualEstimateValue }) => actualEstimateValue)), pledgeRate) ?? 0

export const getTickedReceipts = (receipts: Collateral[], { tickedIds }: ReceiptChoice) =>
  receipts.filter(({ id }) => tickedIds.includes(id))
const isInOtherPlace = (first: Collateral | undefined, { hoardingSpaceName }: Collateral) =>
  !!first?.hoardingSpaceName && first.hoardingSpaceName !== hoardingSpaceName

/** Returns the selected receipts with their value, the receipts that can't be added, and a message about the reason. */
export function getChoiceState(
  receipts: Collateral[],
  choice: ReceiptChoice,
  { CreditFree, canLoanAmount, pledgeRate, onlyOneReceipt }: ChoiceRules,
) {
  const tickedReceipts = getTickedReceipts(receipts, choice)
  const isLimitReached = !CreditFree && getKnownLoanAmount(tickedReceipts, pledgeRate) >= canLoanAmount
  const lockedReceipts = receipts.filter(
    (receipt) =>
      !choice.tickedIds.includes(receipt.id) && !onlyOneReceipt && (isLimitReached || isInOtherPlace(tickedReceipts[0], receipt)),
  )
  return {
    tickedReceipts,
    value: getTotalValue(tickedReceipts),
    lockedIds: new Set(lockedReceipts.map(({ id }) => id)),
    tips: !isLimitReached ? choice.tips : canLoanAmount > 0 ? CREDIT_LIMIT_REACHED_TEXT : CREDIT_USED_UP,
    /** Disables "全选" (select all). */
    checkAllDisabled: onlyOneReceipt || isLimitReached || choice.leavesOutReceipts,
  }
}

export function toggleReceipt(receipts: Collateral[], choice: ReceiptChoice, id: Id, rules: ChoiceRules): ReceiptChoice {
  if (choice.tickedIds.includes(id)) return { ...choice, tickedIds: choice.tickedIds.filter((tickedId) => tickedId !== id), tips: '' }
  if (rules.onlyOneReceipt) return { ...createEmptyChoice(), tickedIds: [id] }
  if (getChoiceState(receipts, choice, rules).lockedIds.has(id)) return choice
  const newChoice = { ...choice, tickedIds: [...choice.tickedIds, id], tips: '' }
  const { maxAmount } = rules
  if (maxAmount && getKnownLoanAmount(getTickedReceipts(receipts, newChoice), rules.pledgeRate) > maxAmount)
    throw new UserError(getMaxAmountError(maxAmount))
  return newChoice
}

/** Selects receipts from the top of the list until the credit line is used up. Without a credit line, selects all. */
export function selectAllReceipts(
  receipts: Collateral[],
  { CreditFree, canLoanAmount, pledgeRate, maxAmount }: ChoiceRules,
): ReceiptChoice {
  if (CreditFree) return { ...createEmptyChoice(), tickedIds: receipts.map(({ id }) => id) }
  const selectedReceipts: Collateral[] = []
  const choice = createEmptyChoice()
  for (const receipt of receipts) {
    const loanAmount = getKnownLoanAmount([...selectedReceipts, receipt], pledgeRate)
    if (choice.leavesOutReceipts || loanAmount > canLoanAmount || isInOtherPlace(selectedReceipts[0], receipt)) {
      choice.leavesOutReceipts = true
      choice.tips = loanAmount > canLoanAmount ? PARTLY_SELECTED_TEXT : ''
    } else if (maxAmount && loanAmount > maxAmount) {
      choice.tips = getMaxAmountError(maxAmount)
    } else {
      selectedReceipts.push(receipt)
    }
  }
  return { ...choice, tickedIds: selectedReceipts.map(({ id }) => id) }
}

/** The numbers of the agreements or shipping contracts to which the receipts belong, without duplicates. */
export const getAgreementNumbers = (receipts: Collateral[]) => [...new Set(receipts.map(({ agreementSn }) => agreementSn ?? ''))]
