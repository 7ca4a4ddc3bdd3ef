// Credit lines and loans of a finance customer, secured by stored grain. The warehouse receipts are reserved under the number of their
// credit line or loan, so a receipt never secures two loans. Amounts are in yuan, and sums are always calculated from the records.
import type { FinanceFile } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'
import { getDateFromToday } from '../../core'
import type { User } from '../../core'
import { getWarehouse } from '..'
import { getListedPrice } from '../../trade/market'
import { roundToCents } from '../../trade/amounts'
import { listReservedReceipts, getReservationRefusal, toTonnes, sumKilograms } from '../store'
import type { Receipt } from '../store'
import type { Product } from './products'

export interface LoanContract {
  id: string
  contractTypeDesc: string
  contractName: string
  contractFullPath: string
  bizStatus: 'TO_BE_SIGNED' | 'SIGNING' | 'SIGNATURE_COMPLETED' | 'REFUSAL_TO_SIGN'
}

interface Application {
  id: string
  number: string
  product: Product
  status: string
  appliedAt: string
  changedAt: string
  /** The reviewer's latest comment. */
  reviewComment?: string
  contracts: LoanContract[]
}

/** A credit line (授信): the customer can borrow up to `limit`. */
export interface CreditLine extends Application {
  limit: number
  endsOn: string
  /** Code of the cooperation agreement whose grain secures the credit line. */
  agreementSn?: string
}

interface Payout {
  loanAmount: number
  loanDate: string
  accountNo: string
}
interface Repayment {
  repaymentDate: string
  serialNo: string
  repaymentTotal: number
  repaymentCapital: number
  repaymentInterest: number
  repaymentRemain: number
}

export interface FinanceLoan extends Application {
  creditId?: string
  capital: number
  /** The granted amount. `capital` is the requested one. */
  replyCapital?: number
  rate: number
  months: number
  purpose: string
  /** The submitted form. The app shows it again when the application has to be changed. */
  form: Record<string, unknown>
  files: FinanceFile[]
  paidOutOn?: string
  dueOn?: string
  payouts: Payout[]
  repayments: Repayment[]
  /** Copies of the pledged receipts that the lender has released. */
  returnedReceipts: Receipt[]
  /** The lender releases the grain only on request, not with the last repayment. */
  keepsPledge?: boolean
  hasScheduledRepayments?: boolean
}

export interface FinanceRecords {
  /** Identity number or company credit code of the customer. */
  ownerId: string
  creditLines: CreditLine[]
  loans: FinanceLoan[]
}

// ---- value of grain ----

/** Yuan per tonne at today's listed price. 14 % is the moisture if none was measured. */
export const getPricePerTonne = ({ site, grain, laboratoryResults }: Receipt) =>
  mul(getListedPrice(site.name, grain, laboratoryResults.waterContent ?? 14), 1000)
export const calculateReceiptValue = (receipt: Receipt) => roundToCents(div(mul(receipt.kilograms, getPricePerTonne(receipt)), 1000))
export const calculateTotalValue = (receipts: Receipt[]) => add(0, ...receipts.map(calculateReceiptValue))

/** The largest possible loan on these receipts, in yuan. It is 10 % of the value higher for receipts under the given price protection. */
export function calculateMaxLoanAmountOn(receipts: Receipt[], product?: Product, protectionNumber?: string): number {
  const getPledgeRate = ({ reservations }: Receipt) =>
    (product?.pledgeRate ?? 0) + (reservations.some(({ documentNumber }) => documentNumber === protectionNumber) ? 10 : 0)
  return div(add(0, ...receipts.map((receipt) => mul(calculateReceiptValue(receipt), getPledgeRate(receipt)))), 100)
}

export const listPledgedReceipts = (user: User, { number }: Pick<Application, 'number'>) => listReservedReceipts(getWarehouse(user), number)

/** Tonnes under a price protection that can be pledged. Includes tonnes for a loan application that was sent back for changes. */
export function calculatePledgeableTonnes(user: User, { loans }: FinanceRecords, firstNo: string): number {
  const ignoredNumbers = [undefined, ...loans.filter(({ status }) => status === 'REJECT').map(({ number }) => number)]
  const isFree = (receipt: Receipt) => ignoredNumbers.some((number) => !getReservationRefusal(receipt, 'pledge', number))
  return toTonnes(sumKilograms(listReservedReceipts(getWarehouse(user), firstNo).filter(isFree)))
}

// ---- debts ----

/** Interest over the whole term. `rate`: percent per year. */
export function calculateInterest({
  capital,
  rate,
  months,
  repaymentType,
}: {
  capital: number
  rate: number
  months: number
  repaymentType?: string
}): number {
  const monthlyRate = div(rate, 1200)
  if (!(capital > 0) || !monthlyRate || !months) return 0
  if (repaymentType === 'EQUIVALENT_PRINCIPAL') return roundToCents(div(mul(capital, monthlyRate, months + 1), 2))
  if (repaymentType === 'EQUAL_PRINCIPAL_AND_INTEREST') {
    const growthFactor = (1 + monthlyRate) ** months
    return roundToCents((capital * monthlyRate * growthFactor * months) / (growthFactor - 1) - capital)
  }
  return roundToCents(mul(capital, monthlyRate, months))
}

const getGrantedCapital = ({ replyCapital, capital }: FinanceLoan) => replyCapital ?? capital

/** Extra interest on capital that is repaid after the due date, for each day of delay. */
function calculateOverdueInterest(loan: FinanceLoan, calculatedOn: string): number {
  const { dueOn, repayments, product } = loan
  if (!dueOn) return 0
  const countDaysLate = (date: string) => Math.max(0, Math.round((Date.parse(date) - Date.parse(dueOn)) / 86_400_000))
  const overdueAmounts = repayments.map(({ repaymentCapital, repaymentDate }) => mul(repaymentCapital, countDaysLate(repaymentDate)))
  return roundToCents(
    div(mul(add(mul(calculateOwedCapital(loan), countDaysLate(calculatedOn)), ...overdueAmounts), product.pastDueRate ?? 0), 36_500),
  )
}

/** Interest of the whole term, plus the overdue interest until `date`. */
export const calculateTotalInterest = (loan: FinanceLoan, date = getDateFromToday()) =>
  add(
    calculateInterest({
      capital: getGrantedCapital(loan),
      rate: loan.rate,
      months: loan.months,
      repaymentType: loan.product.repaymentType,
    }),
    calculateOverdueInterest(loan, date),
  )

const sumRepaidCapital = ({ repayments }: FinanceLoan) => add(0, ...repayments.map(({ repaymentCapital }) => repaymentCapital))
const sumRepayments = ({ repayments }: FinanceLoan) => add(0, ...repayments.map(({ repaymentTotal }) => repaymentTotal))
const paidOutStatuses = ['SUCCESS', 'PARTCLOSEOFF', 'OVERDUE']
const inProgressStatuses = [
  'FUNDERAUDITING',
  'WAITSUPPLEMENT',
  'FIRSTAUDITING',
  'SECONDAUDITING',
  'REJECT',
  'NEEDSIGN',
  'SIGNED',
  'EFFECTIVE',
]

export const isPaidOut = ({ status }: FinanceLoan) => paidOutStatuses.includes(status)
export const isInProgress = ({ status }: FinanceLoan) => inProgressStatuses.includes(status)

/** The part of a paid-out loan that the customer must still repay, without interest. */
export const calculateOwedCapital = (loan: FinanceLoan) => (isPaidOut(loan) ? sub(getGrantedCapital(loan), sumRepaidCapital(loan)) : 0)

/** Status of a loan that was paid out. Planting loans have no status for a partial repayment. */
export function getRepaymentStatus(loan: FinanceLoan): string {
  if (!sub(getGrantedCapital(loan), sumRepaidCapital(loan))) return 'CLOSEOFF'
  if (loan.dueOn! < getDateFromToday()) return 'OVERDUE'
  return loan.repayments.length && loan.product.productType !== 'PLANTING_LOAN' ? 'PARTCLOSEOFF' : 'SUCCESS'
}
/** Capital and interest that the customer must still pay. For a loan that isn't granted yet, the expected total. */
export function calculateRemainingDebt(loan: FinanceLoan): number {
  if (!isPaidOut(loan) && !isInProgress(loan)) return 0
  return Math.max(0, sub(add(getGrantedCapital(loan), calculateTotalInterest(loan)), sumRepayments(loan)))
}

/** Number of the price protection that the loan's form names, or an empty text. */
export const getProtectionNumber = ({ form }: FinanceLoan) => String(form.firstNo || form.agreementSn || '')

/** Ids of collateral other than warehouse receipts: contracts for grain in transit, and planting orders. */
export const listOtherCollateralIds = ({ form }: FinanceLoan): string[] => {
  const { warehouseReceiptList, orderList } = form as {
    warehouseReceiptList?: { pledgeId?: string }[] | null
    orderList?: { id: string }[] | null
  }
  return [...(warehouseReceiptList ?? []).flatMap(({ pledgeId }) => pledgeId ?? []), ...(orderList ?? []).map(({ id }) => id)]
}
/** Value of the contracts for grain in transit that secure the loan. */
export const calculateCargoValue = ({ form }: FinanceLoan): number =>
  add(
    0,
    ...((form.warehouseReceiptList ?? []) as { selectedContractValue?: number | null }[]).map(({ selectedContractValue }) =>
      Number(selectedContractValue ?? 0),
    ),
  )
export const listUsedCollateralIds = ({ loans }: FinanceRecords, exceptLoanId?: string) =>
  loans.filter((loan) => loan.id !== exceptLoanId && (isInProgress(loan) || isPaidOut(loan))).flatMap(listOtherCollateralIds)

const listLoansUnder = ({ loans }: FinanceRecords, { id }: CreditLine) => loans.filter(({ creditId }) => creditId === id)
export const calculateDrawnAmount = (records: FinanceRecords, creditLine: CreditLine) =>
  add(0, ...listLoansUnder(records, creditLine).map(calculateOwedCapital))
export const getRequestedAmount = (records: FinanceRecords, creditLine: CreditLine) =>
  add(
    0,
    ...listLoansUnder(records, creditLine)
      .filter(isInProgress)
      .map(({ capital }) => capital),
  )
export const calculateAvailableCredit = (records: FinanceRecords, creditLine: CreditLine) =>
  Math.max(0, sub(creditLine.limit, calculateDrawnAmount(records, creditLine), getRequestedAmount(records, creditLine)))

/** Value in yuan of the grain that the customer must add as collateral. 0 while the debt is below the product's warning line. */
export function calculateMissingCollateralValue(user: User, loan: FinanceLoan): number {
  const owedAmount = calculateOwedCapital(loan)
  const collateralValue = calculateTotalValue(listPledgedReceipts(user, loan))
  if (!owedAmount || !collateralValue || div(mul(owedAmount, 100), collateralValue) <= loan.product.warningLine) return 0
  return roundToCents(sub(div(mul(owedAmount, 100), loan.product.pledgeRate ?? 70), collateralValue))
}

export const findLoan = ({ loans }: FinanceRecords, key: unknown) => loans.find(({ id, number }) => [id, number].includes(String(key)))
export const findCreditLine = ({ creditLines }: FinanceRecords, key: unknown) =>
  creditLines.find(({ id, number }) => [id, number].includes(String(key)))
