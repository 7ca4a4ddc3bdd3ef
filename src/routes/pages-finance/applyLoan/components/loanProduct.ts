// The product that somebody borrows under: what secures it, at what rate, for how long, and how much there is.
import type { FinanceProduct, getRate } from '@/api/finance'
import { add, roundDown, div, fixed, mul, sumIfAllKnown } from '@/utils/decimal'
import type { Collateral } from './collateralOf'

/** A product, the credit on it, or an application that came back: whoever opens the form hands on what they have. */
export type LoanProduct = FinanceProduct

/** Its lender pays at most so many yuan a loan, and says so in units of ten thousand. */
const CEILING = { productNo: 'ZF0710B02000', yuan: 900_000_000_000 }
/** Its lender takes one receipt a loan. */
const SINGLE = { bankProductType: 'PSBC', productNo: 'P30101060006' }
/** Its lender wants to know which branch handles the loan. */
const HANDLED_BY_BRANCH = 'ZF0710B0200'

/** Whether the loan needs no credit line: it is asked for on the grain alone. */
export const isCreditFree = ({ creditType }: Pick<LoanProduct, 'creditType'>) => Number(creditType) !== 1
/** The lender decides on the amount; the customer takes all there is. */
export const isAmountFixed = ({ entFlag }: Pick<LoanProduct, 'entFlag'>) => String(entFlag) === '0'
export const ceilingOf = ({ productNo }: Pick<LoanProduct, 'productNo'>) => (productNo === CEILING.productNo ? CEILING.yuan : undefined)
export const isSingle = ({ bankProductType, productNo }: Pick<LoanProduct, 'bankProductType' | 'productNo'>) =>
  bankProductType === SINGLE.bankProductType && productNo === SINGLE.productNo
export const needsBranch = ({ productNo }: Pick<LoanProduct, 'productNo'>) => productNo === HANDLED_BY_BRANCH

/** What the customer chooses to secure the loan; "credit" where it is the goods under the credit line. */
export type CollateralKind = 'receipts' | 'contracts' | 'orders' | 'credit' | ''

export function collateralKind(product: Pick<LoanProduct, 'productType' | 'creditType'>): CollateralKind {
  switch (product.productType) {
    case 'GRAINA_TRANSPORT':
      return 'contracts'
    case 'PLANTING_LOAN':
      return isCreditFree(product) ? 'orders' : ''
    case 'DYNAMIC_PLEDGE':
      return isCreditFree(product) ? 'receipts' : 'credit'
    default:
      return 'receipts'
  }
}

/** The terms to choose from, in months. */
export const termsOf = ({ loanLife, loanPeriod }: Pick<LoanProduct, 'loanLife' | 'loanPeriod'>): number[] =>
  Array.from({ length: Number(loanLife || loanPeriod) || 0 }, (_, index) => index + 1)

type Rates = Awaited<ReturnType<typeof getRate>>['data']

/** Percent a year: the product's own rate, or the better one of those that the customer's grade brings. */
export function rateOf(
  product: Pick<LoanProduct, 'productRate' | 'minLoanRate'>,
  level: Record<string, string | undefined>,
  rates?: Rates,
): number {
  const usual = Number(product.minLoanRate) || 0
  if (Number(product.productRate)) return Number(product.productRate)
  if (!rates) return usual
  const comprehensive = rates.filter(({ gradeType }) => gradeType === 'COMPREHENSIVE')
  const single = rates.filter(({ gradeType }) => gradeType !== 'COMPREHENSIVE')
  const grade = level[single.at(-1)?.gradeType ?? '']
  if (!grade) return usual
  const offers = [single, comprehensive]
    .map((rates) => Number(rates.filter((rate) => rate.grade === grade).at(-1)?.minInterestRate))
    .filter(Boolean)
  return offers.length ? Math.min(...offers) : usual
}

// ---- what the chosen grain brings ----

/** Unknown where one of them doesn't tell it. */
const sumOf = (rows: Collateral[], field: 'actualEstimateValue' | 'expectedLoanAmount' | 'totalGroundArea') =>
  sumIfAllKnown(rows.map((row) => row[field]))

export const tonnesOf = (rows: Pick<Collateral, 'amount'>[]) => add(0, ...rows.map(({ amount }) => amount))
export const valueOf = (rows: Collateral[]) => sumOf(rows, 'actualEstimateValue')
export const areaOf = (rows: Collateral[]) => sumOf(rows, 'totalGroundArea')

/** What is lent on a value, in yuan. */
export const lentOn = (value?: number, pledgeRate?: number) => roundDown(div(mul(value, pledgeRate), 100), 2)

/**
 * What is lent on the chosen things; nothing while that isn't told. Those under a price protection each say so themselves.
 */
export function loanableOn(
  rows: Collateral[],
  product: LoanProduct,
  { isKESTROVA = false, permu }: { isKESTROVA?: boolean; permu?: number } = {},
): number | undefined {
  if (product.productType === 'PLANTING_LOAN') return roundDown(mul(areaOf(rows), permu), 2)
  if (isKESTROVA) return product.productType === 'AGENCY_PROCUREMENT' ? roundDown(sumOf(rows, 'expectedLoanAmount'), 2) : 0
  return lentOn(valueOf(rows), product.pledgeRate)
}

/** The same day so many months later, or the last one of a shorter month. */
export function dueDate(months: number, from = new Date()): Date {
  const [year, month] = [from.getFullYear(), from.getMonth() + Number(months)]
  return new Date(year, month, Math.min(from.getDate(), new Date(year, month + 1, 0).getDate()))
}

/** With two decimals, as amounts are typed and sent. */
export const asAmount = (yuan: number) => fixed(yuan, 2)
