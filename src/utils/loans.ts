// What a credit line still gives, and which loans are owed or overdue. The finance service and the portal both ask here, so
// that they say the same.
import type { FinanceProduct, Loan } from '@/api/finance'
import { formatDate, readMoment } from './format'

/** What can still be borrowed on a credit line. */
export const creditLeft = ({
  entFlag,
  creditUnused,
  canLoanAmount,
}: Pick<FinanceProduct, 'entFlag' | 'creditUnused' | 'canLoanAmount'>): number =>
  Math.max(0, Number(String(entFlag) === '0' ? creditUnused : canLoanAmount) || 0)

/** Of a credit line nothing is left until something is repaid. */
export const isUsedUp = (line: Pick<FinanceProduct, 'passCreditLimit' | 'entFlag' | 'creditUnused' | 'canLoanAmount'>): boolean =>
  Number(line.passCreditLimit) > 0 && !creditLeft(line)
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
