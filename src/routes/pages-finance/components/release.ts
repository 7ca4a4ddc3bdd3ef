// How much of the pledged grain a borrower may have back.
import type { LoanDetail, PledgedReceipt } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'
import { isTold } from '@/utils/isTold'

type Figures = Partial<Pick<LoanDetail, 'capital' | 'replyCapital' | 'interest' | 'replyInterest' | 'remainNeedPay'>>

/** What the lender granted counts, not what was asked for. */
export const repaidAmount = ({ capital, replyCapital, interest, replyInterest, remainNeedPay }: Figures) =>
  sub(add(replyCapital || capital, replyInterest || interest), remainNeedPay)

/** What receipts count, each at its own rate. */
export const releasedValue = (receipts: Pick<PledgedReceipt, 'appraisalPrice' | 'pledgeRate'>[]) =>
  add(0, ...receipts.map(({ appraisalPrice, pledgeRate }) => div(mul(appraisalPrice, pledgeRate), 100)))

/** Once nothing is owed any more, there is no limit. */
export const isReleasable = (loan: Figures, value: number) => !isTold(loan.remainNeedPay) || value <= repaidAmount(loan)
