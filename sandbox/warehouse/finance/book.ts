// Credits and loans of a finance customer, secured by the grain in store. What they hold is tied under their number, so grain
// never secures two of them. Sums follow from the records; nothing here is counted twice.
import type { FinanceFile } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'
import type { Call, World } from '../../core'
import { warehouseOf } from '..'
import { listedPrice } from '../../trade/market'
import { cents } from '../../trade/reckoning'
import { heldBy, isTied, receiptsOf } from '../store'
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
  /** The customer has begun to pay it back. */
  repaying?: boolean
}

export interface FinanceBook {
  credits: Credit[]
  loans: FinLoan[]
}

// ---- what grain is worth ----

/** Yuan per tonne, by today's listed price. */
export const pricePerTonne = ({ place, grain, findings }: Receipt) => mul(listedPrice(place.name, grain, findings.waterContent ?? 14), 1000)
export const valueOf = (receipt: Receipt) => cents(div(mul(receipt.kilograms, pricePerTonne(receipt)), 1000))
export const valueOfAll = (receipts: Receipt[]) => add(0, ...receipts.map(valueOf))

/** What a lender gives on receipts: more on grain whose price is protected. */
export const lentOn = (receipts: Receipt[], product?: Product, isProtected = false) =>
  div(mul(valueOfAll(receipts), (product?.pledgeRate ?? 0) + (isProtected ? 10 : 0)), 100)

export const pledgedFor = (world: World, { number }: Pick<Application, 'number'>) => heldBy(warehouseOf(world), number)
/** Grain of somebody that nothing else holds; protected grain may be pledged. */
export const freeReceipts = (world: World, owner: string) =>
  receiptsOf(warehouseOf(world), owner).filter(
    (receipt) => receipt.state === 'stored' && !(['pledge', 'transfer', 'outbound'] as const).some((kind) => isTied(receipt, kind)),
  )

// ---- what is owed ----

/** Interest in yuan over the whole term, by the way of repaying. */
export function interestOf({ capital, rate, months, repaymentType }: { capital: number; rate: number; months: number; repaymentType?: string }): number {
  const monthly = div(rate, 1200)
  if (!(capital > 0) || !monthly || !months) return 0
  if (repaymentType === 'EQUIVALENT_PRINCIPAL') return cents(div(mul(capital, monthly, months + 1), 2))
  if (repaymentType === 'EQUAL_PRINCIPAL_AND_INTEREST') {
    const growth = (1 + monthly) ** months
    return cents((capital * monthly * growth * months) / (growth - 1) - capital)
  }
  return cents(mul(capital, monthly, months))
}

const granted = ({ replyCapital, capital }: FinLoan) => replyCapital ?? capital
export const loanInterest = (loan: FinLoan) =>
  interestOf({ capital: granted(loan), rate: loan.rate, months: loan.months, repaymentType: loan.product.repaymentType })

const repaidCapital = ({ repayments }: FinLoan) => add(0, ...repayments.map(({ repaymentCapital }) => repaymentCapital))
const repaidTotal = ({ repayments }: FinLoan) => add(0, ...repayments.map(({ repaymentTotal }) => repaymentTotal))
const paidOut = ['SUCCESS', 'PARTCLOSEOFF', 'OVERDUE']
const underWay = ['FUNDERAUDITING', 'FIRSTAUDITING', 'SECONDAUDITING', 'REJECT', 'NEEDSIGN', 'SIGNED', 'EFFECTIVE']

export const isPaidOut = ({ status }: FinLoan) => paidOut.includes(status)
export const isUnderWay = ({ status }: FinLoan) => underWay.includes(status)

/** Capital still owed. */
export const owedCapital = (loan: FinLoan) => (isPaidOut(loan) ? sub(granted(loan), repaidCapital(loan)) : 0)
/** With its interest; of an application what it would come to. */
export function remainNeedPay(loan: FinLoan): number {
  if (!isPaidOut(loan) && !isUnderWay(loan)) return 0
  return Math.max(0, sub(add(granted(loan), loanInterest(loan)), repaidTotal(loan)))
}

/** Its grain was chosen under a price protection, or joined to one. */
export const isProtected = ({ form }: FinLoan) => !!form.firstNo || String(form.agreementSn).startsWith('SG')

/** What lies in no store and still secures a loan: contracts for grain under way, and orders of planting. */
export const pledgedBy = ({ form }: FinLoan): string[] => {
  const { warehouseReceiptList, orderList } = form as { warehouseReceiptList?: { pledgeId?: string }[] | null; orderList?: { id: string }[] | null }
  return [...(warehouseReceiptList ?? []).flatMap(({ pledgeId }) => pledgeId ?? []), ...(orderList ?? []).map(({ id }) => id)]
}
/** What the contracts for grain under way are worth. */
export const cargoValue = ({ form }: FinLoan): number =>
  add(0, ...((form.warehouseReceiptList ?? []) as { selectedContractValue?: number | null }[]).map(({ selectedContractValue }) => Number(selectedContractValue ?? 0)))
export const securing = ({ loans }: FinanceBook, except?: string) =>
  loans.filter((loan) => loan.id !== except && (isUnderWay(loan) || isPaidOut(loan))).flatMap(pledgedBy)

/** Tonnes of a price protection that loans have taken up. One that came back chooses anew. */
export const protectedIn = ({ loans }: FinanceBook, firstNo: string) => {
  const users = loans.filter((loan) => loan.form.firstNo === firstNo && loan.status !== 'REJECT' && (isUnderWay(loan) || isPaidOut(loan)))
  return add(0, ...users.map(({ form }) => Number(form.allAmount) || 0))
}

const loansUnder = ({ loans }: FinanceBook, { id }: Credit) => loans.filter(({ creditId }) => creditId === id)
export const drawn = (book: FinanceBook, credit: Credit) => add(0, ...loansUnder(book, credit).map(owedCapital))
export const applied = (book: FinanceBook, credit: Credit) =>
  add(0, ...loansUnder(book, credit).filter(isUnderWay).map(({ capital }) => capital))
export const leftOf = (book: FinanceBook, credit: Credit) => Math.max(0, sub(credit.limit, drawn(book, credit), applied(book, credit)))

/** What pledged grain lacks to be worth its loan again. */
export function missingValue(world: World, loan: FinLoan): number {
  const owed = owedCapital(loan)
  const value = valueOfAll(pledgedFor(world, loan))
  if (!owed || !value || div(mul(owed, 100), value) <= loan.product.warningLine) return 0
  return cents(sub(div(mul(owed, 100), loan.product.pledgeRate ?? 70), value))
}

export const loanOf = ({ loans }: FinanceBook, key: unknown) => loans.find(({ id, number }) => [id, number].includes(String(key)))
export const creditOf = ({ credits }: FinanceBook, key: unknown) => credits.find(({ id, number }) => [id, number].includes(String(key)))

export type FinanceCall = Pick<Call, 'world' | 'session'>
