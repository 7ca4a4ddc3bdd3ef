// What a credit line still gives, and which loans are owed or overdue. The finance service and the portal both ask here, so
// that they say the same.
import type { FinanceProduct, Loan } from '@/api/finance'
import { formatDate, readMoment } from './format'

type Line = Pick<FinanceProduct, 'entFlag' | 'creditUnused' | 'canLoanAmount'>

/** The lender's figure, or the platform's; where one is missing the other counts. */
const toldLeft = ({ entFlag, creditUnused, canLoanAmount }: Line) =>
  String(entFlag) === '0' ? (creditUnused ?? canLoanAmount) : (canLoanAmount ?? creditUnused)

const isLeftTold = (line: Line): boolean => String(toldLeft(line) ?? '') !== ''

/** What can still be borrowed on a credit line. */
export const creditLeft = (line: Line): number => Math.max(0, Number(toldLeft(line)) || 0)

/** The most that somebody may ask for. Without a figure the lender decides, and it is written as "--". */
export const mostLeft = (line: Line): number => (isLeftTold(line) ? creditLeft(line) : Infinity)

/** Of a credit line nothing is left until something is repaid. */
export const isUsedUp = (line: Line & Pick<FinanceProduct, 'passCreditLimit'>): boolean =>
  Number(line.passCreditLimit) > 0 && isLeftTold(line) && !creditLeft(line)
export const USED_UP = '可用额度已用完，还款后可以再借'

/** Paid out, and not yet repaid. */
export const owedStates = ['SUCCESS', 'OVERDUE', 'PARTCLOSEOFF']
export const isOwed = ({ loanStatus }: Pick<Loan, 'loanStatus'>): boolean => owedStates.includes(loanStatus)

const dayOf = (moment: string | Date) => formatDate(typeof moment === 'string' ? readMoment(moment) : moment)!

/**
 * Owed, and its day has passed by the platform's date, or by the phone's where that isn't told. Without a day the lender's
 * word counts.
 */
export function isOverdue(loan: Pick<Loan, 'loanStatus' | 'expireDate' | 'nowDate'>): boolean {
  const { loanStatus, expireDate, nowDate } = loan
  return isOwed(loan) && (expireDate ? dayOf(nowDate || new Date()) > dayOf(expireDate) : loanStatus === 'OVERDUE')
}
