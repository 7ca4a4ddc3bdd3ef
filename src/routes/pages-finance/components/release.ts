// Calculates how much pledged grain a borrower can get back after repaying a part of the loan.
import type { LoanDetail, PledgedReceipt } from '@/api/finance'
import { div, roundToText, mul, sub, sumIfAllKnown } from '@/utils/decimal'
import { hasValue } from '@/utils/hasValue'
import { isRepaid, outstandingAmount } from '@/utils/loans'

type LoanAmounts = Partial<Pick<LoanDetail, 'loanStatus' | 'capital' | 'replyCapital' | 'interest' | 'replyInterest' | 'remainNeedPay'>>

/** Rounds to whole cents, so that the rounded amounts that the user sees for each receipt add up to the total. */
const roundToCents = (yuan?: number) => (yuan === undefined ? undefined : Number(roundToText(yuan, 2)))

/** Returns the repaid amount in yuan: the loan amount (approved, or requested if not yet approved) with interest, minus the debt. */
export const getRepaidAmount = (loan: LoanAmounts) =>
  roundToCents(sub(sumIfAllKnown([loan.replyCapital || loan.capital, loan.replyInterest || loan.interest || 0]), outstandingAmount(loan)))

/** Returns the amount in yuan that the receipts secure. The pledge rate is the percentage of a receipt's value that counts. */
export const getPledgeValue = (receipts: Pick<PledgedReceipt, 'appraisalPrice' | 'pledgeRate'>[]) =>
  sumIfAllKnown(receipts.map(({ appraisalPrice, pledgeRate }) => roundToCents(div(mul(appraisalPrice, pledgeRate), 100))))

/**
 * The maximum value of the released receipts. Undefined means no limit: for a closed loan, or if the amount to repay is
 * unknown. In that case only the platform checks the limit.
 */
export const getReleaseLimit = (loan: LoanAmounts) => (isRepaid(loan) || !hasValue(loan.remainNeedPay) ? undefined : getRepaidAmount(loan))
export const isReleasable = (loan: LoanAmounts, value = 0) => value <= (getReleaseLimit(loan) ?? Infinity)
