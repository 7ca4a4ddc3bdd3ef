// How much of the pledged grain a borrower may have back.
import type { PledgedReceipt } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'

/** The loan's figures as its page hands them on; "null" stands for none. */
type LoanFigures = Partial<Record<'capital' | 'interest' | 'remainNeedPay', string>>

const figure = (value?: string) => Number(value) || 0

export const repaidAmount = ({ capital, interest, remainNeedPay }: LoanFigures) =>
  sub(add(figure(capital), figure(interest)), figure(remainNeedPay))

/** What receipts count, each at its own rate. */
export const releasedValue = (receipts: Pick<PledgedReceipt, 'appraisalPrice' | 'pledgeRate'>[]) =>
  add(0, ...receipts.map(({ appraisalPrice, pledgeRate }) => div(mul(appraisalPrice, pledgeRate), 100)))

/** Once nothing is owed any more, there is no limit. */
export const isReleasable = (loan: LoanFigures, value: number) =>
  ['', 'null', 'undefined', undefined].includes(loan.remainNeedPay) || value <= repaidAmount(loan)
