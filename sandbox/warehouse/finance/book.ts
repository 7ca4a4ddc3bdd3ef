// Credits and loans of a finance customer, secured by the grain in store. What they hold is tied under their number, so grain
// never secures two of them. Sums follow from the records; nothing here is counted twice.
import type { FinanceFile } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'
import { day } from '../../core'
import type { Call, World } from '../../core'
import { warehouseOf } from '..'
import { listedPrice } from '../../trade/market'
import { roundToCents } from '../../trade/amounts'
import { heldBy, objection, toTonnes, weigh } from '../store'
import type { Receipt } from '../store'
import type { Product } from './products'

export interface Paper {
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
  opinion?: string
  papers: Paper[]
}

/** The right to borrow up to a limit. */
export interface Credit extends Application {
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
  returned: Receipt[]
  /** Its lender gives grain back only to whoever asks for it. */
  keepsPledge?: boolean
  /** The customer has begun to pay it back. */
  repaying?: boolean
}

export interface FinanceBook {
  /** The identity number or credit code of whose book it is. */
  owner: string
  credits: Credit[]
  loans: FinLoan[]
}

// ---- what grain is worth ----

/** Yuan per tonne, by today's listed price. */
export const pricePerTonne = ({ place, grain, findings }: Receipt) => mul(listedPrice(place.name, grain, findings.waterContent ?? 14), 1000)
export const valueOf = (receipt: Receipt) => roundToCents(div(mul(receipt.kilograms, pricePerTonne(receipt)), 1000))
export const valueOfAll = (receipts: Receipt[]) => add(0, ...receipts.map(valueOf))

/** What a lender gives on receipts: more on those that the price protection of this number holds. */
export function lentOn(receipts: Receipt[], product?: Product, protection?: string): number {
  const rateOf = ({ ties }: Receipt) => (product?.pledgeRate ?? 0) + (ties.some(({ by }) => by === protection) ? 10 : 0)
  return div(add(0, ...receipts.map((receipt) => mul(valueOf(receipt), rateOf(receipt)))), 100)
}

export const pledgedFor = (world: World, { number }: Pick<Application, 'number'>) => heldBy(warehouseOf(world), number)

/** Tonnes under a price protection that can be pledged. A loan that came back chooses anew. */
export function pledgeable(world: World, { loans }: FinanceBook, firstNo: string): number {
  const papers = [undefined, ...loans.filter(({ status }) => status === 'REJECT').map(({ number }) => number)]
  const isFree = (receipt: Receipt) => papers.some((number) => !objection(receipt, 'pledge', number))
  return toTonnes(weigh(heldBy(warehouseOf(world), firstNo).filter(isFree)))
}

// ---- what is owed ----

/** Interest in yuan over the whole term, by the way of repaying. */
export function interestOf({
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
export const loanInterest = (loan: FinLoan, on = day()) =>
  add(
    interestOf({ capital: granted(loan), rate: loan.rate, months: loan.months, repaymentType: loan.product.repaymentType }),
    overdueInterest(loan, on),
  )

const repaidCapital = ({ repayments }: FinLoan) => add(0, ...repayments.map(({ repaymentCapital }) => repaymentCapital))
const repaidTotal = ({ repayments }: FinLoan) => add(0, ...repayments.map(({ repaymentTotal }) => repaymentTotal))
const paidOut = ['SUCCESS', 'PARTCLOSEOFF', 'OVERDUE']
const underWay = ['FUNDERAUDITING', 'WAITSUPPLEMENT', 'FIRSTAUDITING', 'SECONDAUDITING', 'REJECT', 'NEEDSIGN', 'SIGNED', 'EFFECTIVE']

export const isPaidOut = ({ status }: FinLoan) => paidOut.includes(status)
export const isUnderWay = ({ status }: FinLoan) => underWay.includes(status)

/** Capital still owed. */
export const owedCapital = (loan: FinLoan) => (isPaidOut(loan) ? sub(granted(loan), repaidCapital(loan)) : 0)

/** How a loan stands that was paid out. Of planting loans nobody tells that a part is repaid. */
export function standing(loan: FinLoan): string {
  if (!sub(granted(loan), repaidCapital(loan))) return 'CLOSEOFF'
  if (loan.dueOn! < day()) return 'OVERDUE'
  return loan.repayments.length && loan.product.productType !== 'PLANTING_LOAN' ? 'PARTCLOSEOFF' : 'SUCCESS'
}
/** With its interest; of an application what it would come to. */
export function remainNeedPay(loan: FinLoan): number {
  if (!isPaidOut(loan) && !isUnderWay(loan)) return 0
  return Math.max(0, sub(add(granted(loan), loanInterest(loan)), repaidTotal(loan)))
}

/** Of the price protection under which its grain was chosen, or that was joined to it. */
export const protectionOf = ({ form }: FinLoan) => String(form.firstNo || form.agreementSn || '')

/** What lies in no store and still secures a loan: contracts for grain under way, and orders of planting. */
export const pledgedBy = ({ form }: FinLoan): string[] => {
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
export const securing = ({ loans }: FinanceBook, except?: string) =>
  loans.filter((loan) => loan.id !== except && (isUnderWay(loan) || isPaidOut(loan))).flatMap(pledgedBy)

const loansUnder = ({ loans }: FinanceBook, { id }: Credit) => loans.filter(({ creditId }) => creditId === id)
export const drawn = (book: FinanceBook, credit: Credit) => add(0, ...loansUnder(book, credit).map(owedCapital))
export const applied = (book: FinanceBook, credit: Credit) =>
  add(
    0,
    ...loansUnder(book, credit)
      .filter(isUnderWay)
      .map(({ capital }) => capital),
  )
export const leftOf = (book: FinanceBook, credit: Credit) => Math.max(0, sub(credit.limit, drawn(book, credit), applied(book, credit)))

/** What pledged grain lacks to be worth its loan again. */
export function missingValue(world: World, loan: FinLoan): number {
  const owed = owedCapital(loan)
  const value = valueOfAll(pledgedFor(world, loan))
  if (!owed || !value || div(mul(owed, 100), value) <= loan.product.warningLine) return 0
  return roundToCents(sub(div(mul(owed, 100), loan.product.pledgeRate ?? 70), value))
}

export const loanOf = ({ loans }: FinanceBook, key: unknown) => loans.find(({ id, number }) => [id, number].includes(String(key)))
export const creditOf = ({ credits }: FinanceBook, key: unknown) => credits.find(({ id, number }) => [id, number].includes(String(key)))

export type FinanceCall = Pick<Call, 'world' | 'session'>
