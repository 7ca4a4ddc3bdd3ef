// Which receipts go together in one loan: those of one agreement and one place, and no more than the credit line covers.
import { UserError } from '@/utils/userError'
import { add, div } from '@/utils/decimal'
import { CREDIT_USED_UP } from '@/utils/loans'
import type { Collateral } from './collateralOf'
import { lentOn, valueOf } from './loanProduct'

type Id = Collateral['id']

export interface ChoiceTerms {
  CreditFree: boolean
  /** What is left of the credit line, in yuan. */
  canLoanAmount: number
  pledgeRate: number
  /** The lender takes one receipt only. */
  single?: boolean
  /** The most that is lent at once, in yuan. */
  ceiling?: number
}

export interface Choice {
  ticked: Id[]
  /** All were to be ticked, and not all could be. */
  partly: boolean
  /** What there is to say about it. */
  tips: string
}

export const nothingTicked = (): Choice => ({ ticked: [], partly: false, tips: '' })

const FULL = '您选择的仓单对应可借款金额已大于或等于可用额度，如继续借款请点击“确定”'
const PARTLY = '您选择的仓单对应可借款金额已大于可用额度，为避免仓单浪费，已为您部分选择仓单，您可以继续手动选择仓单'

export const ceilingText = (ceiling: number) => `${div(ceiling, 10_000)}万元`
const ceilingRefusal = (ceiling: number) => `申请借款金额不能超过${ceilingText(ceiling)}！`

/** What can't be valued fills no credit line, and frees none that the others have filled. */
const lentAtLeast = (receipts: Collateral[], pledgeRate: number) =>
  lentOn(add(...receipts.map(({ actualEstimateValue }) => actualEstimateValue)), pledgeRate) ?? 0

/** In the order of the list, whatever was ticked first. */
export const tickedOf = (receipts: Collateral[], { ticked }: Choice) => receipts.filter(({ id }) => ticked.includes(id))
const isElsewhere = (first: Collateral | undefined, { hoardingSpaceName }: Collateral) =>
  !!first?.hoardingSpaceName && first.hoardingSpaceName !== hoardingSpaceName

/** How the choice stands: what can't be added any more, and why. */
export function stateOf(receipts: Collateral[], choice: Choice, { CreditFree, canLoanAmount, pledgeRate, single }: ChoiceTerms) {
  const chosen = tickedOf(receipts, choice)
  const isFull = !CreditFree && lentAtLeast(chosen, pledgeRate) >= canLoanAmount
  const locked = receipts.filter((one) => !choice.ticked.includes(one.id) && !single && (isFull || isElsewhere(chosen[0], one)))
  return {
    chosen,
    value: valueOf(chosen),
    locked: new Set(locked.map(({ id }) => id)),
    tips: !isFull ? choice.tips : canLoanAmount > 0 ? FULL : CREDIT_USED_UP,
    /** A lender of one receipt has no use for all of them. */
    checkAllDisabled: single || isFull || choice.partly,
  }
}

/** One receipt more, or one less. */
export function tick(receipts: Collateral[], choice: Choice, id: Id, terms: ChoiceTerms): Choice {
  if (choice.ticked.includes(id)) return { ...choice, ticked: choice.ticked.filter((one) => one !== id), tips: '' }
  if (terms.single) return { ...nothingTicked(), ticked: [id] }
  if (stateOf(receipts, choice, terms).locked.has(id)) return choice
  const next = { ...choice, ticked: [...choice.ticked, id], tips: '' }
  const { ceiling } = terms
  if (ceiling && lentAtLeast(tickedOf(receipts, next), terms.pledgeRate) > ceiling) throw new UserError(ceilingRefusal(ceiling))
  return next
}

/** As many as go together, from the top. Without a credit line nothing limits them. */
export function tickAll(shown: Collateral[], { CreditFree, canLoanAmount, pledgeRate, ceiling }: ChoiceTerms): Choice {
  if (CreditFree) return { ...nothingTicked(), ticked: shown.map(({ id }) => id) }
  const taken: Collateral[] = []
  const choice = nothingTicked()
  for (const one of shown) {
    const lent = lentAtLeast([...taken, one], pledgeRate)
    if (choice.partly || lent > canLoanAmount || isElsewhere(taken[0], one)) {
      choice.partly = true
      choice.tips = lent > canLoanAmount ? PARTLY : ''
    } else if (ceiling && lent > ceiling) {
      choice.tips = ceilingRefusal(ceiling)
    } else {
      taken.push(one)
    }
  }
  return { ...choice, ticked: taken.map(({ id }) => id) }
}

/** What names the group that a receipt belongs to: its agreement, or the contract that ships it. */
export const agreementsOf = (receipts: Collateral[]) => [...new Set(receipts.map(({ agreementSn }) => agreementSn ?? ''))]
