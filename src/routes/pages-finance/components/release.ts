// How much of the pledged grain a borrower may have back.
import type { LoanDetail, PledgedReceipt } from '@/api/finance'
import { div, mul, sub, sum } from '@/utils/decimal'
import { isTold } from '@/utils/isTold'

type Figures = Partial<Pick<LoanDetail, 'capital' | 'replyCapital' | 'interest' | 'replyInterest' | 'remainNeedPay'>>

/** What the lender granted counts, not what was asked for. */
export const repaidAmount = ({ capital, replyCapital, interest, replyInterest, remainNeedPay }: Figures) =>
  sub(sum([replyCapital || capital, replyInterest || interest || 0]), remainNeedPay)

/** What receipts count, each at its own rate. */
export const releasedValue = (receipts: Pick<PledgedReceipt, 'appraisalPrice' | 'pledgeRate'>[]) =>
  sum(receipts.map(({ appraisalPrice, pledgeRate }) => div(mul(appraisalPrice, pledgeRate), 100)))

/** Once nothing is owed any more, there is no limit. Where a figure isn't known, the platform alone says how much may go. */
export const isReleasable = (loan: Figures, value = 0) => !isTold(loan.remainNeedPay) || value <= (repaidAmount(loan) ?? Infinity)
