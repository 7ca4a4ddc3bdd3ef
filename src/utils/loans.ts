// What a credit line still gives, and which loans are owed or overdue. The finance service and the portal both ask here, so
// that they say the same.
import type { FinanceProduct, Loan } from '@/api/finance'
import { roundDown } from './decimal'
import { formatDate, readMoment } from './format'
import { hasValue } from './hasValue'

type Line = Pick<FinanceProduct, 'entFlag' | 'creditUnused' | 'canLoanAmount'>

/** The lender's figure, or the platform's; where one is missing the other counts. */
const toldLeft = ({ entFlag, creditUnused, canLoanAmount }: Line) =>
  String(entFlag) === '0' ? (creditUnused ?? canLoanAmount) : (canLoanAmount ?? creditUnused)

/** What can still be borrowed on a credit line; nothing where nobody tells. */
export function remainingCredit(line: Line): number | undefined {
  const left = toldLeft(line)
  return hasValue(left) ? roundDown(Math.max(0, Number(left) || 0), 2) : undefined
}

/** The most that somebody may ask for. Without a figure the lender decides, and it is written as "--". */
export const maxLoanAmount = (line: Line): number => remainingCredit(line) ?? Infinity

/** Of a credit line nothing is left until something is repaid. */
export const isCreditUsedUp = (line: Line & Pick<FinanceProduct, 'passCreditLimit'>): boolean =>
  Number(line.passCreditLimit) > 0 && remainingCredit(line) === 0
export const CREDIT_USED_UP = '可用额度已用完，还款后可以再借'

/** Applied for: the lender examines it, or it waits for its signatures. */
// prettier-ignore
export const underReviewStates = ['SECONDAUDITING', 'FIRSTAUDITING', 'OA_FIRSTAUDITING', 'OA_SECONDAUDITING', 'NEEDSIGN', 'SIGNED', 'FUNDERAUDITING', 'WAITSUPPLEMENT']

/** Paid out, and not yet repaid. */
export const outstandingStates = ['SUCCESS', 'OVERDUE', 'PARTCLOSEOFF']
export const isOutstanding = ({ loanStatus }: Pick<Loan, 'loanStatus'>): boolean => outstandingStates.includes(loanStatus)

export const isRepaid = ({ loanStatus }: Partial<Pick<Loan, 'loanStatus'>>): boolean => loanStatus === 'CLOSEOFF'

/** In yuan, where it is told. Of a settled loan nothing is owed: there the lender's figure may say what was repaid. */
export const outstandingAmount = (loan: Partial<Pick<Loan, 'loanStatus' | 'remainNeedPay'>>) => (isRepaid(loan) ? 0 : loan.remainNeedPay)

const dayOf = (moment: string | Date) => formatDate(typeof moment === 'string' ? readMoment(moment) : moment)!

/**
 * Owed, and its day has passed by the platform's date, or by the phone's where that isn't told. Without a day the lender's
 * word counts.
 */
export function isOverdue(loan: Pick<Loan, 'loanStatus' | 'expireDate' | 'nowDate'>): boolean {
  const { loanStatus, expireDate, nowDate } = loan
  return isOutstanding(loan) && (expireDate ? dayOf(nowDate || new Date()) > dayOf(expireDate) : loanStatus === 'OVERDUE')
}
