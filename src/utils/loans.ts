// Remaining credit and loan states. The pages of the finance service and of the loan portal use these functions, so that both show the
// same.
import type { FinanceProduct, Loan } from '@/api/finance'
import { roundDown } from './decimal'
import { formatDate, readMoment } from './format'
import { hasValue } from './hasValue'

type CreditLine = Pick<FinanceProduct, 'entFlag' | 'creditUnused' | 'canLoanAmount'>

/** Returns the lender's figure (`creditUnused`) if `entFlag` is 0, otherwise the platform's. If that is missing, returns the other one. */
const unroundedRemainingCredit = ({ entFlag, creditUnused, canLoanAmount }: CreditLine) =>
  String(entFlag) === '0' ? (creditUnused ?? canLoanAmount) : (canLoanAmount ?? creditUnused)

/** Returns how many yuan can still be borrowed, or undefined if this is unknown. */
export function remainingCredit(line: CreditLine): number | undefined {
  const remaining = unroundedRemainingCredit(line)
  return hasValue(remaining) ? roundDown(Math.max(0, Number(remaining) || 0), 2) : undefined
}

/** Returns the highest amount that can be requested. Without a known limit this is Infinity: the lender decides. */
export const maxLoanAmount = (line: CreditLine): number => remainingCredit(line) ?? Infinity

/** Whether nothing can be borrowed on a credit line until a loan is repaid. */
export const isCreditUsedUp = (line: CreditLine & Pick<FinanceProduct, 'passCreditLimit'>): boolean =>
  Number(line.passCreditLimit) > 0 && remainingCredit(line) === 0
export const CREDIT_USED_UP = '可用额度已用完，还款后可以再借'

/** States of an application that isn't decided yet: the lender reviews it, or waits for signatures or documents. */
// prettier-ignore
export const underReviewStates = ['SECONDAUDITING', 'FIRSTAUDITING', 'OA_FIRSTAUDITING', 'OA_SECONDAUDITING', 'NEEDSIGN', 'SIGNED', 'FUNDERAUDITING', 'WAITSUPPLEMENT']

/** States of a loan that was paid out and isn't completely repaid. */
export const outstandingStates = ['SUCCESS', 'OVERDUE', 'PARTCLOSEOFF']
export const isOutstanding = ({ loanStatus }: Pick<Loan, 'loanStatus'>): boolean => outstandingStates.includes(loanStatus)

export const isRepaid = ({ loanStatus }: Partial<Pick<Loan, 'loanStatus'>>): boolean => loanStatus === 'CLOSEOFF'

/** Returns the owed amount in yuan. A repaid loan gives 0, because there the lender's field can contain the repaid amount. */
export const outstandingAmount = (loan: Partial<Pick<Loan, 'loanStatus' | 'remainNeedPay'>>) => (isRepaid(loan) ? 0 : loan.remainNeedPay)

const formatDay = (moment: string | Date) => formatDate(typeof moment === 'string' ? readMoment(moment) : moment)!

/**
 * Whether an outstanding loan is past its due date. Today is the platform's date, or the phone's if that is missing. Without a due date,
 * the lender's state `OVERDUE` decides.
 */
export function isOverdue(loan: Pick<Loan, 'loanStatus' | 'expireDate' | 'nowDate'>): boolean {
  const { loanStatus, expireDate, nowDate } = loan
  return isOutstanding(loan) && (expireDate ? formatDay(nowDate || new Date()) > formatDay(expireDate) : loanStatus === 'OVERDUE')
}
