// Loan products for planting. The lenders and their accounts are the same as for loans on grain.
import { add, roundToText, mul } from '@/utils/decimal'
import { findProduct } from '../finance/products'
import type { Product } from '../finance/products'

/**
 * Expands a compact table into the list of planting offers once, when the module loads, and finds
 * an offer by its id. Lender details come from one finance product and the remaining defaults from
 * another, with the row's own figures laid over both. Callers share the same offer objects, and
 * `applyForPlantingLoan` relies on this when it compares products by identity.
 */
export interface PlantingOffer extends Product {
  maxLoanAmount: number
  loanPeriod: number
  minInterestRate: number
  maxInterestRate: number
  guaranteeType: 'PROMISE' | 'CREDIT'
  /** The customer signs and repays at the lender, not in the app. */
  isHandledByLender: boolean
}

/**
 * The keys are the lender names that the rows below may use. If one of these ids were not found,
 * the destructuring in `offers` would throw while the module loads.
 */
const lenders = { suihe: findProduct('7001')!, nenyuan: findProduct('7002')!, postal: findProduct('7006')! }

const productRows: [
  id: string,
  name: string,
  lender: keyof typeof lenders,
  guaranteeType: PlantingOffer['guaranteeType'],
  most: number,
  months: number,
  rate: number,
][] = [
  ['8001', '春耕担保贷', 'suihe', 'PROMISE', 300_000, 12, 3.85],
  ['8002', '种粮信用贷', 'nenyuan', 'CREDIT', 200_000, 12, 4.35],
  ['8003', '大豆种植贷', 'suihe', 'CREDIT', 150_000, 10, 4.2],
  ['8004', '玉米种植贷', 'nenyuan', 'PROMISE', 500_000, 12, 3.95],
  ['8005', '水稻种植贷', 'suihe', 'CREDIT', 200_000, 10, 4.25],
  ['8006', '农机农资贷', 'nenyuan', 'PROMISE', 400_000, 18, 4.05],
  ['8007', '合作种植贷', 'suihe', 'PROMISE', 800_000, 12, 3.9],
  ['8008', '黑土地种植贷', 'nenyuan', 'CREDIT', 100_000, 8, 4.5],
  ['8009', '丰收种植贷', 'suihe', 'PROMISE', 300_000, 12, 3.8],
  ['8010', '惠农种植贷', 'postal', 'CREDIT', 200_000, 12, 3.65],
  ['8011', '秋粮种植贷', 'nenyuan', 'CREDIT', 120_000, 9, 4.4],
]

/**
 * Later spreads override earlier ones, so product 7003 must come first. A rate of 3.8 gives a
 * maximum of 4.8 and an overdue rate of 3.8 × 1.5 = 5.7.
 */
export const offers = productRows.map(([productId, productName, lender, guaranteeType, maxLoanAmount, loanPeriod, rate]): PlantingOffer => {
  const { funderId, funderName, bankOfDeposit, bankOfDepositNum } = lenders[lender]
  return {
    ...findProduct('7003')!,
    ...{ funderId, funderName, bankOfDeposit, bankOfDepositNum },
    ...{ productId, productName, guaranteeType, maxLoanAmount, loanPeriod, loanLife: loanPeriod },
    guaranteeTypeDesc: guaranteeType === 'PROMISE' ? '保证' : '信用',
    minLoanRate: rate,
    minInterestRate: rate,
    maxInterestRate: add(rate, 1),
    pastDueRate: Number(roundToText(mul(rate, 1.5), 2)),
    isHandledByLender: lender === 'postal',
  }
})

/**
 * Converting to text lets the number 8001 match '8001'. An unknown or undefined id gives
 * undefined.
 */
export const findOffer = (id: unknown) => offers.find(({ productId }) => productId === String(id))
