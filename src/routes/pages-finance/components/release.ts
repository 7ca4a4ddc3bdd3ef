// How much of the pledged grain a borrower may have back.
import type { LoanDetail, PledgedReceipt } from '@/api/finance'
import { div, fixed, mul, sub, sumIfAllKnown } from '@/utils/decimal'
import { hasValue } from '@/utils/hasValue'
import { isRepaid, outstandingAmount } from '@/utils/loans'

type Figures = Partial<Pick<LoanDetail, 'loanStatus' | 'capital' | 'replyCapital' | 'interest' | 'replyInterest' | 'remainNeedPay'>>

/** What a card names is what can be paid, and what counts. */
const cents = (yuan?: number) => (yuan === undefined ? undefined : Number(fixed(yuan, 2)))

/** What the lender granted counts, not what was asked for. */
export const repaidAmount = (loan: Figures) =>
  cents(sub(sumIfAllKnown([loan.replyCapital || loan.capital, loan.replyInterest || loan.interest || 0]), outstandingAmount(loan)))

/** What receipts count, each at its own rate. */
export const releasedValue = (receipts: Pick<PledgedReceipt, 'appraisalPrice' | 'pledgeRate'>[]) =>
  sumIfAllKnown(receipts.map(({ appraisalPrice, pledgeRate }) => cents(div(mul(appraisalPrice, pledgeRate), 100))))

/** None for a settled loan. Where a figure isn't known, the platform alone says how much may go. */
export const releaseLimit = (loan: Figures) => (isRepaid(loan) || !hasValue(loan.remainNeedPay) ? undefined : repaidAmount(loan))
export const isReleasable = (loan: Figures, value = 0) => value <= (releaseLimit(loan) ?? Infinity)
