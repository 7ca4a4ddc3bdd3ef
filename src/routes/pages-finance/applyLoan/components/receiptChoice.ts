// Rules for combining receipts in one loan: the same agreement, the same place, and no more than the credit line covers.
import { UserError } from '@/utils/userError'
import { add, div } from '@/utils/decimal'
import { CREDIT_USED_UP } from '@/utils/loans'
import type { Collateral } from './collateralOf'
import { getLoanAmount, getTotalValue } from './loanProduct'

type Id = Collateral['id']

export interface ChoiceTerms {
  CreditFree: boolean
  /** Remaining credit in yuan. */
  canLoanAmount: number
  pledgeRate: number
  /** The lender accepts only one receipt per loan. */
  single?: boolean
  /** Maximum amount per loan in yuan. */
  ceiling?: number
}

export interface Choice {
  ticked: Id[]
  /** The user tapped "全选" (select all), but only some receipts could be selected. */
  isPartial: boolean
  /** Message for the user about the selection. */
  tips: string
}

export const createEmptyChoice = (): Choice => ({ ticked: [], isPartial: false, tips: '' })

const CREDIT_REACHED_TEXT = '您选择的仓单对应可借款金额已大于或等于可用额度，如继续借款请点击“确定”'
const PARTLY_SELECTED_TEXT = '您选择的仓单对应可借款金额已大于可用额度，为避免仓单浪费，已为您部分选择仓单，您可以继续手动选择仓单'

export const ceilingText = (ceiling: number) => `${div(ceiling, 10_000)}万元`
const ceilingRefusal = (ceiling: number) => `申请借款金额不能超过${ceilingText(ceiling)}！`

/** Yuan that can be borrowed on the receipts. Receipts without a value count as 0. */
const getMinimumLoan = (receipts: Collateral[], pledgeRate: number) =>
  getLoanAmount(add(...receipts.map(({ actualEstimateValue }) => actualEstimateValue)), pledgeRate) ?? 0

/** The selected receipts, in the order of the list. */
export const getTickedReceipts = (receipts: Collateral[], { ticked }: Choice) => receipts.filter(({ id }) => ticked.includes(id))
const isInOtherPlace = (first: Collateral | undefined, { hoardingSpaceName }: Collateral) =>
  !!first?.hoardingSpaceName && first.hoardingSpaceName !== hoardingSpaceName

/** Returns the selected receipts with their value, the receipts that can't be added, and a message about the reason. */
export function getChoiceState(receipts: Collateral[], choice: Choice, { CreditFree, canLoanAmount, pledgeRate, single }: ChoiceTerms) {
  const chosen = getTickedReceipts(receipts, choice)
  const isFull = !CreditFree && getMinimumLoan(chosen, pledgeRate) >= canLoanAmount
  const locked = receipts.filter(
    (receipt) => !choice.ticked.includes(receipt.id) && !single && (isFull || isInOtherPlace(chosen[0], receipt)),
  )
  return {
    chosen,
    value: getTotalValue(chosen),
    locked: new Set(locked.map(({ id }) => id)),
    tips: !isFull ? choice.tips : canLoanAmount > 0 ? CREDIT_REACHED_TEXT : CREDIT_USED_UP,
    /** Disables "全选" (select all). */
    checkAllDisabled: single || isFull || choice.isPartial,
  }
}

/** Selects a receipt, or deselects it. */
export function toggleReceipt(receipts: Collateral[], choice: Choice, id: Id, terms: ChoiceTerms): Choice {
  if (choice.ticked.includes(id)) return { ...choice, ticked: choice.ticked.filter((tickedId) => tickedId !== id), tips: '' }
  if (terms.single) return { ...createEmptyChoice(), ticked: [id] }
  if (getChoiceState(receipts, choice, terms).locked.has(id)) return choice
  const newChoice = { ...choice, ticked: [...choice.ticked, id], tips: '' }
  const { ceiling } = terms
  if (ceiling && getMinimumLoan(getTickedReceipts(receipts, newChoice), terms.pledgeRate) > ceiling)
    throw new UserError(ceilingRefusal(ceiling))
  return newChoice
}

/** Selects as many receipts as can be combined, from the top of the list. Without a credit line, all can be. */
export function selectAllReceipts(receipts: Collateral[], { CreditFree, canLoanAmount, pledgeRate, ceiling }: ChoiceTerms): Choice {
  if (CreditFree) return { ...createEmptyChoice(), ticked: receipts.map(({ id }) => id) }
  const selectedReceipts: Collateral[] = []
  const choice = createEmptyChoice()
  for (const receipt of receipts) {
    const loanAmount = getMinimumLoan([...selectedReceipts, receipt], pledgeRate)
    if (choice.isPartial || loanAmount > canLoanAmount || isInOtherPlace(selectedReceipts[0], receipt)) {
      choice.isPartial = true
      choice.tips = loanAmount > canLoanAmount ? PARTLY_SELECTED_TEXT : ''
    } else if (ceiling && loanAmount > ceiling) {
      choice.tips = ceilingRefusal(ceiling)
    } else {
      selectedReceipts.push(receipt)
    }
  }
  return { ...choice, ticked: selectedReceipts.map(({ id }) => id) }
}

/** The numbers of the agreements or shipping contracts to which the receipts belong, without duplicates. */
export const getAgreementNumbers = (receipts: Collateral[]) => [...new Set(receipts.map(({ agreementSn }) => agreementSn ?? ''))]
