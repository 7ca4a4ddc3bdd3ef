// How much of the pledged grain a borrower may have back.
import type { LoanDetail, PledgedReceipt } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'

/** The loan's figures as its page hands them on; "null" stands for none. */
type LoanFigures = Partial<Record<'capital' | 'interest' | 'remainNeedPay', string | number>>

const figure = (value?: string | number) => Number(value) || 0

/** What the lender granted counts, not what was asked for. */
export const releaseFigures = ({ id, capital, replyCapital, interest, replyInterest, remainNeedPay, pledgeRate }: LoanDetail) => ({
  id, capital: Number(replyCapital) || capital, interest: Number(replyInterest) || interest, remainNeedPay, pledgeRate,
})

export const repaidAmount = ({ capital, interest, remainNeedPay }: LoanFigures) =>
  sub(add(figure(capital), figure(interest)), figure(remainNeedPay))

/** What receipts count, each at its own rate. */
export const releasedValue = (receipts: Pick<PledgedReceipt, 'appraisalPrice' | 'pledgeRate'>[]) =>
  add(0, ...receipts.map(({ appraisalPrice, pledgeRate }) => div(mul(appraisalPrice, pledgeRate), 100)))

/** Once nothing is owed any more, there is no limit. */
export const isReleasable = (loan: LoanFigures, value: number) =>
  ['', 'null', 'undefined'].includes(String(loan.remainNeedPay ?? '')) || value <= repaidAmount(loan)
