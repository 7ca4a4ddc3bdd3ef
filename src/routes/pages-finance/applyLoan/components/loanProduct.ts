// Rules of loan products: collateral, interest rate, term, and how much can be borrowed.
import type { FinanceProduct, getRate } from '@/api/finance'
import { add, roundDown, div, roundToText, mul, sub, sumIfAllKnown } from '@/utils/decimal'
import { hasValue } from '@/utils/hasValue'
import type { Collateral } from './loanCollateral'

/** The record for which the loan form was opened: a product, a credit line, or an application that the lender sent back. */
export type LoanProduct = FinanceProduct

/** The only product with a maximum amount per loan, in yuan. */
const PRODUCT_WITH_MAXIMUM = { productNo: 'ZF0710B02000', maxAmount: 900_000_000_000 }
/** The only product whose lender accepts just one receipt per loan. */
const SINGLE_RECEIPT_PRODUCT = { bankProductType: 'PSBC', productNo: 'P30101060006' }
/** Number of the product for which the user selects the lender's branch. */
const PRODUCT_WITH_BRANCH = 'ZF0710B0200'

/** Whether the customer can borrow only under a credit line. */
export const needsCreditLine = ({ creditType }: Pick<LoanProduct, 'creditType'>) => Number(creditType) === 1
/** Whether the lender fixes the amount: the customer can borrow only the maximum. */
export const isAmountFixed = ({ entFlag }: Pick<LoanProduct, 'entFlag'>) => String(entFlag) === '0'
export const getMaxAmountPerLoan = ({ productNo }: Pick<LoanProduct, 'productNo'>) =>
  productNo === PRODUCT_WITH_MAXIMUM.productNo ? PRODUCT_WITH_MAXIMUM.maxAmount : undefined
export const allowsOnlyOneReceipt = ({ bankProductType, productNo }: Pick<LoanProduct, 'bankProductType' | 'productNo'>) =>
  bankProductType === SINGLE_RECEIPT_PRODUCT.bankProductType && productNo === SINGLE_RECEIPT_PRODUCT.productNo
export const needsBranch = ({ productNo }: Pick<LoanProduct, 'productNo'>) => productNo === PRODUCT_WITH_BRANCH

/** What the user selects as collateral. "credit": the user selects nothing, because the credit line's grain secures the loan. */
export type CollateralKind = 'receipts' | 'contracts' | 'orders' | 'credit' | ''

export function getCollateralKind(product: Pick<LoanProduct, 'productType' | 'creditType'>): CollateralKind {
  switch (product.productType) {
    case 'GRAINA_TRANSPORT':
      return 'contracts'
    case 'PLANTING_LOAN':
      return needsCreditLine(product) ? '' : 'orders'
    case 'DYNAMIC_PLEDGE':
      return needsCreditLine(product) ? 'credit' : 'receipts'
    default:
      return 'receipts'
  }
}

/**
 * Returns the remaining and requested amounts of a credit line without the application that the user edits: its amount, `capital`, counts
 * as available again.
 */
export function excludeApplication({ creditUnused, canLoanAmount, applyLoanAmount }: Partial<LoanProduct>, capital: number) {
  const remainingCredit = creditUnused ?? canLoanAmount
  const available = hasValue(remainingCredit) ? add(remainingCredit, capital) : undefined
  return { canLoanAmount: available, creditUnused: available, applyLoanAmount: Math.max(0, sub(applyLoanAmount ?? 0, capital)) }
}

/** The terms that the user can select, in months. */
export const getTermOptions = ({ loanLife, loanPeriod }: Pick<LoanProduct, 'loanLife' | 'loanPeriod'>): number[] =>
  Array.from({ length: Number(loanLife || loanPeriod) || 0 }, (_, index) => index + 1)

type Rates = Awaited<ReturnType<typeof getRate>>['data']

/** Returns the interest rate in percent per year: the product's own rate, or the lowest rate for the customer's credit grade. */
export function getInterestRate(
  product: Pick<LoanProduct, 'productRate' | 'minLoanRate'>,
  creditGrades: Record<string, string | undefined>,
  rates?: Rates,
): number {
  const defaultRate = Number(product.minLoanRate) || 0
  if (Number(product.productRate)) return Number(product.productRate)
  if (!rates) return defaultRate
  const comprehensiveRates = rates.filter(({ gradeType }) => gradeType === 'COMPREHENSIVE')
  const singleRates = rates.filter(({ gradeType }) => gradeType !== 'COMPREHENSIVE')
  const grade = creditGrades[singleRates.at(-1)?.gradeType ?? '']
  if (!grade) return defaultRate
  const gradeRates = [singleRates, comprehensiveRates]
    .map((rates) => Number(rates.filter((rate) => rate.grade === grade).at(-1)?.minInterestRate))
    .filter(Boolean)
  return gradeRates.length ? Math.min(...gradeRates) : defaultRate
}

// ---- totals of the selected collateral ----

/** Adds up one field of all rows. Returns undefined if a row lacks the field. */
const sumField = (rows: Collateral[], field: 'actualEstimateValue' | 'expectedLoanAmount' | 'totalGroundArea') =>
  sumIfAllKnown(rows.map((row) => row[field]))

export const getTotalTonnes = (rows: Pick<Collateral, 'amount'>[]) => add(0, ...rows.map(({ amount }) => amount))
export const getTotalValue = (rows: Collateral[]) => sumField(rows, 'actualEstimateValue')
export const getTotalArea = (rows: Collateral[]) => sumField(rows, 'totalGroundArea')

/** Returns how much can be borrowed on grain of this value, both in yuan. `pledgeRate` is in percent. */
export const getLoanAmountForValue = (value?: number, pledgeRate?: number) => roundDown(div(mul(value, pledgeRate), 100), 2)

/** Returns how much can be borrowed on the collateral, in yuan. Receipts under a price protection contain their own loan amount. */
export function getLoanableAmount(
  rows: Collateral[],
  product: LoanProduct,
  { isKESTROVA = false, creditPerMu }: { isKESTROVA?: boolean; creditPerMu?: number } = {},
): number | undefined {
  if (product.productType === 'PLANTING_LOAN') return roundDown(mul(getTotalArea(rows), creditPerMu), 2)
  if (isKESTROVA) return product.productType === 'AGENCY_PROCUREMENT' ? roundDown(sumField(rows, 'expectedLoanAmount'), 2) : 0
  return getLoanAmountForValue(getTotalValue(rows), product.pledgeRate)
}

/** Returns the same day of the month, `months` later. If that month is shorter, returns its last day. */
export function getDueDate(months: number, startDate = new Date()): Date {
  const [year, month] = [startDate.getFullYear(), startDate.getMonth() + Number(months)]
  return new Date(year, month, Math.min(startDate.getDate(), new Date(year, month + 1, 0).getDate()))
}

/** Formats an amount with two decimals, for the input field and the request. */
export const toAmountText = (yuan: number) => roundToText(yuan, 2)
