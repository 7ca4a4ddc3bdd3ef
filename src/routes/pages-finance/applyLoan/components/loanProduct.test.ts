/*
 * Tests the product rules as pure functions: interest rate, loanable amount, kind of collateral
 * and due date. The `product` helper supplies a receipt product with a pledge rate of 70 percent,
 * and a case overrides only the fields that matter to it. Nothing is mocked and no state is
 * shared, so the cases can run in any order.
 */
import { expect, test } from 'vitest'
import { getCollateralKind, getDueDate, getLoanableAmount, getInterestRate } from './loanProduct'
import type { LoanProduct } from './loanProduct'

const product = (fields: Partial<LoanProduct>): LoanProduct => ({
  productId: '1',
  productName: '',
  funderId: '1',
  funderName: '',
  creditType: 0,
  productType: 'WAREHOSEE_RECEIP',
  pledgeRate: 70,
  ...fields,
})

test.each([
  ['both grades: the lower rate', [6.5, 5.8], 'B', 5.8],
  ['only the single grade', [6.5, undefined], 'B', 6.5],
  ['neither', [undefined, undefined], 'B', 4.9],
  ['a customer without that grade', [6.5, 5.8], undefined, 4.9],
])('selects the interest rate: %s', (_case, [single, comprehensive], grade, rate) => {
  // A missing rate becomes a row of grade A with rate 1. That is below every expected rate, so
  // matching a row of the wrong grade would show up as 1. The GRAIN_BANK_RATING row must stay,
  // because its `gradeType` is the key into `creditGrades`.
  const rates = [
    { gradeType: 'GRAIN_BANK_RATING', grade: single ? 'B' : 'A', minInterestRate: single ?? 1 },
    { gradeType: 'COMPREHENSIVE', grade: comprehensive ? 'B' : 'A', minInterestRate: comprehensive ?? 1 },
  ]
  const creditGrades = { GRAIN_BANK_RATING: grade }
  expect(getInterestRate({ minLoanRate: 4.9 }, creditGrades, rates)).toBe(rate)
  // The product's own rate wins over `minLoanRate`, even if no rates are passed.
  expect(getInterestRate({ minLoanRate: 4.9, productRate: 4.2 }, creditGrades)).toBe(4.2)
})

test('calculates the loanable amount exactly, rounded down to whole cents', () => {
  const createReceipts = (...values: number[]) =>
    values.map((actualEstimateValue, id) => ({ id: String(id), actualEstimateValue, expectedLoanAmount: 10.1 }))
  expect(getLoanableAmount(createReceipts(100_000), product({}))).toBe(70_000)
  // 1234.57 × 70 / 100 = 864.199, which normal rounding would turn into 864.20.
  expect(getLoanableAmount(createReceipts(1234.57), product({}))).toBe(864.19)
  expect(getLoanableAmount(createReceipts(0.1, 0.2), product({ pledgeRate: 100 }))).toBe(0.3)
  expect(getLoanableAmount(createReceipts(100_000), product({ pledgeRate: undefined }))).toBeUndefined()
  expect(getLoanableAmount([...createReceipts(100_000), { id: 'unvalued' }], product({}))).toBeUndefined()
  // Takes 10.1 + 10.1 from the receipts' own loan amounts; their value and the pledge rate play no
  // part.
  expect(getLoanableAmount(createReceipts(1, 1), product({ productType: 'AGENCY_PROCUREMENT' }), { isKESTROVA: true })).toBe(20.2)
  expect(getLoanableAmount([{ id: '1', totalGroundArea: 120 }], product({ productType: 'PLANTING_LOAN' }), { creditPerMu: 500 })).toBe(
    60_000,
  )
})

test.each([
  ['GRAINA_TRANSPORT', 1, 'contracts'],
  ['PLANTING_LOAN', 0, 'orders'],
  ['PLANTING_LOAN', 1, ''],
  ['DYNAMIC_PLEDGE', 0, 'receipts'],
  ['DYNAMIC_PLEDGE', 1, 'credit'],
  ['WAREHOSEE_RECEIP', 1, 'receipts'],
])('%s with credit type %i is secured by %s', (productType, creditType, kind) => {
  expect(getCollateralKind({ productType, creditType })).toBe(kind)
})

test('keeps the due date within the month if that month is shorter', () => {
  const formatDueDate = (months: number, from: Date) => getDueDate(months, from).toLocaleDateString('sv')
  // `new Date(2027, 1, 31)` would roll over to 3 March, so the day is capped at 28.
  expect(formatDueDate(1, new Date(2027, 0, 31))).toBe('2027-02-28')
  expect(formatDueDate(12, new Date(2026, 11, 24))).toBe('2027-12-24')
  // The platform may send numbers as text.
  expect(formatDueDate('3' as never, new Date(2026, 11, 24))).toBe('2027-03-24')
})
