// Credits and loans of a finance customer, secured by the grain in store. What they hold is tied under their number, so grain
// never secures two of them. Sums follow from the records; nothing here is counted twice.
import type { FinanceFile } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'
import { day } from '../../core'
import type { Call, World } from '../../core'
import { getWarehouse } from '..'
import { listedPrice } from '../../trade/market'
import { roundToCents } from '../../trade/amounts'
import { receiptsHeldBy, unavailableReason, toTonnes, sumKilograms } from '../store'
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
  /** What the reviewers said last. */
  reviewComment?: string
  contracts: LoanContract[]
}

/** The right to borrow up to a limit. */
export interface CreditLine extends Application {
  limit: number
  endsOn: string
  /** The storage protocol behind it. */
  agreementSn?: string
}

interface Payout {
  loanAmount: number
  loanDate: string
  accountNo: string
}
interface Repaid {
  repaymentDate: string
  serialNo: string
  repaymentTotal: number
  repaymentCapital: number
  repaymentInterest: number
  repaymentRemain: number
}

export interface FinLoan extends Application {
  creditId?: string
  capital: number
  /** Granted. */
  replyCapital?: number
  rate: number
  months: number
  purpose: string
  /** As it was sent, for when it has to be changed. */
  form: Record<string, unknown>
  files: FinanceFile[]
  paidOn?: string
  dueOn?: string
  payouts: Payout[]
  repayments: Repaid[]
  /** Receipts that were given back once money had been lent on them, as they were then. */
  returnedReceipts: Receipt[]
  /** Its lender gives grain back only to whoever asks for it. */
  keepsPledge?: boolean
  /** The customer has begun to pay it back. */
  isRepaying?: boolean
}

export interface FinanceRecords {
  /** The identity number or credit code of whose book it is. */
  owner: string
  credits: CreditLine[]
  loans: FinLoan[]
}

// ---- what grain is worth ----

/** Yuan per tonne, by today's listed price. */
export const pricePerTonne = ({ site, grain, findings }: Receipt) => mul(listedPrice(site.name, grain, findings.waterContent ?? 14), 1000)
export const receiptValue = (receipt: Receipt) => roundToCents(div(mul(receipt.kilograms, pricePerTonne(receipt)), 1000))
export const totalValue = (receipts: Receipt[]) => add(0, ...receipts.map(receiptValue))

/** What a lender gives on receipts: more on those that the price protection of this number holds. */
export function maxLoanAmountOn(receipts: Receipt[], product?: Product, protection?: string): number {
  const rateOf = ({ holds }: Receipt) =>
    (product?.pledgeRate ?? 0) + (holds.some(({ documentNumber }) => documentNumber === protection) ? 10 : 0)
  return div(add(0, ...receipts.map((receipt) => mul(receiptValue(receipt), rateOf(receipt)))), 100)
}

export const pledgedReceipts = (world: World, { number }: Pick<Application, 'number'>) => receiptsHeldBy(getWarehouse(world), number)

/** Tonnes under a price protection that can be pledged. A loan that came back chooses anew. */
export function pledgeableTonnes(world: World, { loans }: FinanceRecords, firstNo: string): number {
  const papers = [undefined, ...loans.filter(({ status }) => status === 'REJECT').map(({ number }) => number)]
  const isFree = (receipt: Receipt) => papers.some((number) => !unavailableReason(receipt, 'pledge', number))
  return toTonnes(sumKilograms(receiptsHeldBy(getWarehouse(world), firstNo).filter(isFree)))
}

// ---- what is owed ----

/** Interest in yuan over the whole term, by the way of repaying. */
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
  const monthly = div(rate, 1200)
  if (!(capital > 0) || !monthly || !months) return 0
  if (repaymentType === 'EQUIVALENT_PRINCIPAL') return roundToCents(div(mul(capital, monthly, months + 1), 2))
  if (repaymentType === 'EQUAL_PRINCIPAL_AND_INTEREST') {
    const growth = (1 + monthly) ** months
    return roundToCents((capital * monthly * growth * months) / (growth - 1) - capital)
  }
  return roundToCents(mul(capital, monthly, months))
}

const granted = ({ replyCapital, capital }: FinLoan) => replyCapital ?? capital

/** Capital that isn't repaid in time costs more, for each day until it is. */
function overdueInterest(loan: FinLoan, on: string): number {
  const { dueOn, repayments, product } = loan
  if (!dueOn) return 0
  const daysLate = (date: string) => Math.max(0, Math.round((Date.parse(date) - Date.parse(dueOn)) / 86_400_000))
  const late = repayments.map(({ repaymentCapital, repaymentDate }) => mul(repaymentCapital, daysLate(repaymentDate)))
  return roundToCents(div(mul(add(mul(owedCapital(loan), daysLate(on)), ...late), product.pastDueRate ?? 0), 36_500))
}

/** All interest up to a day: that of the whole term, and what is overdue. */
export const totalInterest = (loan: FinLoan, on = day()) =>
  add(
    calculateInterest({ capital: granted(loan), rate: loan.rate, months: loan.months, repaymentType: loan.product.repaymentType }),
    overdueInterest(loan, on),
  )

const repaidCapital = ({ repayments }: FinLoan) => add(0, ...repayments.map(({ repaymentCapital }) => repaymentCapital))
const repaidTotal = ({ repayments }: FinLoan) => add(0, ...repayments.map(({ repaymentTotal }) => repaymentTotal))
const paidOut = ['SUCCESS', 'PARTCLOSEOFF', 'OVERDUE']
const underWay = ['FUNDERAUDITING', 'WAITSUPPLEMENT', 'FIRSTAUDITING', 'SECONDAUDITING', 'REJECT', 'NEEDSIGN', 'SIGNED', 'EFFECTIVE']

export const isPaidOut = ({ status }: FinLoan) => paidOut.includes(status)
export const isInProgress = ({ status }: FinLoan) => underWay.includes(status)

/** Capital still owed. */
export const owedCapital = (loan: FinLoan) => (isPaidOut(loan) ? sub(granted(loan), repaidCapital(loan)) : 0)

/** How a loan stands that was paid out. Of planting loans nobody tells that a part is repaid. */
export function repaymentStatus(loan: FinLoan): string {
  if (!sub(granted(loan), repaidCapital(loan))) return 'CLOSEOFF'
  if (loan.dueOn! < day()) return 'OVERDUE'
  return loan.repayments.length && loan.product.productType !== 'PLANTING_LOAN' ? 'PARTCLOSEOFF' : 'SUCCESS'
}
/** With its interest; of an application what it would come to. */
export function remainingDebt(loan: FinLoan): number {
  if (!isPaidOut(loan) && !isInProgress(loan)) return 0
  return Math.max(0, sub(add(granted(loan), totalInterest(loan)), repaidTotal(loan)))
}

/** Of the price protection under which its grain was chosen, or that was joined to it. */
export const protectionNumber = ({ form }: FinLoan) => String(form.firstNo || form.agreementSn || '')

/** What lies in no store and still secures a loan: contracts for grain under way, and orders of planting. */
export const otherCollateralIds = ({ form }: FinLoan): string[] => {
  const { warehouseReceiptList, orderList } = form as {
    warehouseReceiptList?: { pledgeId?: string }[] | null
    orderList?: { id: string }[] | null
  }
  return [...(warehouseReceiptList ?? []).flatMap(({ pledgeId }) => pledgeId ?? []), ...(orderList ?? []).map(({ id }) => id)]
}
/** What the contracts for grain under way are worth. */
export const cargoValue = ({ form }: FinLoan): number =>
  add(
    0,
    ...((form.warehouseReceiptList ?? []) as { selectedContractValue?: number | null }[]).map(({ selectedContractValue }) =>
      Number(selectedContractValue ?? 0),
    ),
  )
export const usedCollateralIds = ({ loans }: FinanceRecords, except?: string) =>
  loans.filter((loan) => loan.id !== except && (isInProgress(loan) || isPaidOut(loan))).flatMap(otherCollateralIds)

const loansUnder = ({ loans }: FinanceRecords, { id }: CreditLine) => loans.filter(({ creditId }) => creditId === id)
export const drawnAmount = (book: FinanceRecords, credit: CreditLine) => add(0, ...loansUnder(book, credit).map(owedCapital))
export const requestedAmount = (book: FinanceRecords, credit: CreditLine) =>
  add(
    0,
    ...loansUnder(book, credit)
      .filter(isInProgress)
      .map(({ capital }) => capital),
  )
export const availableCredit = (book: FinanceRecords, credit: CreditLine) =>
  Math.max(0, sub(credit.limit, drawnAmount(book, credit), requestedAmount(book, credit)))

/** What pledged grain lacks to be worth its loan again. */
export function missingCollateralValue(world: World, loan: FinLoan): number {
  const owed = owedCapital(loan)
  const value = totalValue(pledgedReceipts(world, loan))
  if (!owed || !value || div(mul(owed, 100), value) <= loan.product.warningLine) return 0
  return roundToCents(sub(div(mul(owed, 100), loan.product.pledgeRate ?? 70), value))
}

export const findLoan = ({ loans }: FinanceRecords, key: unknown) => loans.find(({ id, number }) => [id, number].includes(String(key)))
export const findCreditLine = ({ credits }: FinanceRecords, key: unknown) =>
  credits.find(({ id, number }) => [id, number].includes(String(key)))

export type FinanceCall = Pick<Call, 'world' | 'session'>
