// How much of the pledged grain a borrower may have back.
import type { LoanDetail, PledgedReceipt } from '@/api/finance'
import { div, fixed, mul, sub, sum } from '@/utils/decimal'
import { isTold } from '@/utils/isTold'
import { isSettled, owedOf } from '@/utils/loans'

type Figures = Partial<Pick<LoanDetail, 'loanStatus' | 'capital' | 'replyCapital' | 'interest' | 'replyInterest' | 'remainNeedPay'>>

/** What a card names is what can be paid, and what counts. */
const cents = (yuan?: number) => (yuan === undefined ? undefined : Number(fixed(yuan, 2)))

/** What the lender granted counts, not what was asked for. */
export const repaidAmount = (loan: Figures) =>
  cents(sub(sum([loan.replyCapital || loan.capital, loan.replyInterest || loan.interest || 0]), owedOf(loan)))

/** What receipts count, each at its own rate. */
export const releasedValue = (receipts: Pick<PledgedReceipt, 'appraisalPrice' | 'pledgeRate'>[]) =>
  sum(receipts.map(({ appraisalPrice, pledgeRate }) => cents(div(mul(appraisalPrice, pledgeRate), 100))))

/** None for a settled loan. Where a figure isn't known, the platform alone says how much may go. */
export const releaseLimit = (loan: Figures) => (isSettled(loan) || !isTold(loan.remainNeedPay) ? undefined : repaidAmount(loan))
export const isReleasable = (loan: Figures, value = 0) => value <= (releaseLimit(loan) ?? Infinity)
