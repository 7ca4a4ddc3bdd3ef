/*
 * Checks the two steps of a credit application: finding the first missing input, and building the
 * request from product, customer and form. The helpers below give a complete product and an empty
 * form, and each case overrides only what it is about. The product's type and lender decide which
 * inputs are required and how the credit is calculated.
 */
import { expect, it } from 'vitest'
import type { FinanceProduct } from '@/api/finance'
import { createCreditApplication, getMissingInputError } from './creditForm'
import type { CreditForm } from './creditForm'

/**
 * By default a loan on stored grain at a pledge rate of 70 percent, on which the amounts expected
 * below depend.
 */
const product = (fields: Partial<FinanceProduct>): FinanceProduct => ({
  productId: '1',
  productName: '动态库存贷',
  productType: 'DYNAMIC_PLEDGE',
  funderId: '2',
  funderName: '银行',
  creditType: 1,
  pledgeRate: 70,
  ...fields,
})
const empty: CreditForm = { receipts: [], orders: [], businessLicenseType: '', fileList: [] }
const customer = {
  customerId: '9',
  customerName: '王建国',
  customerPhone: '139',
  customerNumber: '230',
  customerType: 'NATURAL_PERSON',
  isOpenFinance: true,
}
const agreement = { protocolCode: 'A-1', delegateEndDate: '2027-03-01' }

// Each row gives the changes to the product, the changes to the form, whether the user is an
// enterprise, and the expected message. Undefined means that nothing is missing.
it.each([
  ['an individual needs a licence for a transport loan', { productName: 'Pellin运粮贷' }, {}, false, '请选择营业执照类型'],
  ['an enterprise needs no licence type', { productName: 'Pellin运粮贷' }, { receipts: [{ id: '1' }] }, true, undefined],
  ['a loan on stored grain needs receipts', {}, {}, false, '请选择仓单'],
  ['a planting loan needs no order', { productType: 'PLANTING_LOAN' }, {}, false, undefined],
  [
    'the group’s own lender requires an agreement',
    { productType: 'WAREHOSEE_RECEIP', bankProductType: 'KTLM' },
    {},
    false,
    '请选择合作协议',
  ],
  ['another lender requires no agreement', { productType: 'WAREHOSEE_RECEIP', bankProductType: 'PSBC' }, {}, false, undefined],
])('finds missing input: %s', (_, kind, form, isEnterprise, text) => {
  expect(getMissingInputError(product(kind), { ...empty, ...form }, isEnterprise)).toBe(text)
})

it('calculates the credit on receipts to the cent, and subtracts the rate at which they are already pledged', () => {
  const receipts = [
    { id: '1', amount: 10.1, appraisalPrice: 23_456.7, warehouseReceiptStatus: 'NORMAL' },
    { id: '2', amount: 20.2, appraisalPrice: 1000.1, warehouseReceiptStatus: 'PLEDGED', pledgeRate: 50 },
    { id: '3', amount: 0, appraisalPrice: 500, warehouseReceiptStatus: 'PLEDGED', pledgeRate: 90 },
  ]
  const request = createCreditApplication(
    product({ maxLoanAmount: 5000 }),
    customer,
    { ...empty, receipts, agreement },
    { isEnterprise: false },
  )
  // Prices are totals for a receipt and aren't multiplied by `amount`. The credit is 23,456.7 ×
  // 70% = 16,419.69 plus 1000.1 × (70 − 50)% = 200.02, together 16,619.71. The third receipt is
  // pledged at 90%, above the product's 70%, and adds 0 instead of subtracting 100.
  // `maxLoanAmount` is sent as `creditLimit` and doesn't cap the result. The agreement is left out
  // for this product.
  expect(request).toMatchObject({ pledgeNum: 30.3, estimatedVal: 24_956.8, maxCreditAmount: 16_619.71, agreementSn: '', creditLimit: 5000 })
})

it('calculates a planting loan by its area, and sends an agreement with its end date', () => {
  const orders = [
    { id: '1', orderNo: 'D1', totalGroundArea: 10.1 },
    { id: '2', orderNo: 'D2', totalGroundArea: 20.2 },
  ]
  const planting = createCreditApplication(
    product({ productType: 'PLANTING_LOAN' }),
    customer,
    { ...empty, orders },
    { creditPerMu: '500', isEnterprise: false },
  )
  // 10.1 + 20.2 = 30.3 mu at 500 each give 15,150. Here `pledgeNum` is the number of orders, not a
  // weight.
  expect(planting).toMatchObject({ totalMu: 30.3, pledgeNum: 2, maxCreditAmount: 15_150, orderList: orders })
  const ownLenderRequest = createCreditApplication(
    product({ productType: 'WAREHOSEE_RECEIP', bankProductType: 'KTLM' }),
    customer,
    { ...empty, agreement },
    { isEnterprise: false },
  )
  expect(ownLenderRequest).toMatchObject({ agreementSn: 'A-1', creditEndTime: '2027-03-01' })
})
