/*
 * Checks the loan form with fixed fixtures: which error texts it yields, when the lender pays a
 * third party, and what request is built. The first tests go through `getErrors`, which varies one
 * valid application; the later ones go through `createInput`, which supplies a full input for
 * `createLoanApplication`. Both build on `product`, `receipt`, `form` and `account`, so a changed
 * fixture number shifts expected values in several tests. Each helper call builds a new form, so
 * the tests don't depend on their order.
 */
import { expect, test } from 'vitest'
import type { CustomerRecord } from '@/store/finance.store'
import type { Collateral } from './loanCollateral'
import { createLoanApplication, isEntrustedPayment, isAllowedFile, getLoanErrors, createLoanForm } from './loanForm'
import type { LoanForm, ApplicationInput } from './loanForm'
import type { LoanProduct } from './loanProduct'

/**
 * The two thresholds differ so that a test can tell which one was read: 500,000 for an enterprise
 * and 300,000 for an individual. Products on warehouse receipts compare with
 * `entrustedPaymentAmount` for both kinds of customer.
 */
const product: LoanProduct = {
  id: 'credit-9',
  creditId: 'credit-9',
  productId: '7',
  productName: '仓单质押贷',
  funderId: '3',
  funderName: '农商行',
  creditType: 0,
  productType: 'WAREHOSEE_RECEIP',
  productNo: 'P1',
  maxLoanAmount: 900_000,
  pledgeRate: 70,
  isOnlineProduct: 1,
  entrustedPaymentAmount: 500_000,
  entrustedPaymentAmountPerson: 300_000,
}
const receipt = { id: '11', sn: 'CD1', amount: 30.5, actualEstimateValue: 70_150.5, warehouseReceiptStatus: 'NORMAL' }
/**
 * The default amount lies between the minimum of 1000 and the default maximum of 60,000, and below
 * both thresholds, so it causes no error by itself. `fields` replaces whole properties, so an
 * overriding `trustee` has to be complete.
 */
const form = (fields: Partial<LoanForm> = {}): LoanForm => ({ ...createLoanForm(12), capital: '49000.00', remark: '买种子', ...fields })

const account = { accountPayee: '622', accountName: '王', accountBank: '农行' }
const getErrors = (
  fields: Partial<LoanForm>,
  overrides: Partial<LoanProduct> = {},
  maxCapital = 60_000,
  itemList: Collateral[] = [receipt],
  payoutAccount = account,
) => {
  const errors = getLoanErrors(form(fields), {
    product: { ...product, ...overrides },
    isEnterprise: false,
    itemList,
    maxCapital,
    account: payoutAccount,
  })
  // A field that passes holds `false` or is absent, so only the texts remain, in the order in
  // which `getLoanErrors` lists its fields.
  return Object.values(errors).filter(Boolean)
}

// Each amount stops at the first check it fails, so there is at most one text. Both limits are
// inclusive: 1000 passes, 60000.01 doesn't. "012" fails the pattern because of its leading zero,
// before it is compared with the minimum.
test.each([
  ['', ['请填写借款金额']],
  ['0.00', ['借款金额不能小于1000']],
  ['999.99', ['借款金额不能小于1000']],
  ['1000', []],
  ['60000.01', ['借款金额最多60000.00']],
  ['012', ['请填写正确的申请金额']],
])('validates the amount "%s"', (capital, expected) => expect(getErrors({ capital })).toEqual(expected))

test('requires a purpose and collateral, and limits planting loans by their land', () => {
  expect(getErrors({ remark: ' ' })).toEqual(['请填借款用途'])
  // 1,000,000 exceeds the threshold of 500,000, so the errors for the missing payee appear as
  // well; hence `toContain`.
  expect(getErrors({ capital: '1000000' }, {}, 0, [])).toContain('请选择仓单')
  expect(getErrors({}, { productType: 'DYNAMIC_PLEDGE', creditType: 1 }, 60_000, [])).toEqual([])
  // For planting loans the text shows the maximum as a plain number, without the two decimals used
  // for other products.
  expect(getErrors({ capital: '60000.01' }, { productType: 'PLANTING_LOAN' })).toEqual(['申请金额最多60000', '请选择担保方式'])
})

// The comparison differs by product: receipts need more than the threshold, while grain in transit
// is entrusted from the threshold on. A missing threshold has to be ruled out first, because an
// empty text converts to 0 and every amount would reach it.
test.each([
  ['receipts at the threshold', {}, 500_000, true, false],
  ['receipts above it', {}, 500_000.01, true, true],
  ['receipts of a product that is handled outside the app', { isOnlineProduct: 0 }, 800_000, true, false],
  ['an enterprise with grain in transit, at its threshold', { productType: 'GRAINA_TRANSPORT' }, 500_000, true, true],
  ['an individual with grain in transit, at their threshold', { productType: 'GRAINA_TRANSPORT' }, 300_000, false, true],
  [
    'grain in transit without a threshold',
    { productType: 'GRAINA_TRANSPORT', entrustedPaymentAmountPerson: undefined },
    800_000,
    false,
    false,
  ],
])('entrusted payment: %s', (_case, overrides, capital, isEnterprise, expected) => {
  expect(isEntrustedPayment({ ...product, ...overrides }, capital, isEnterprise)).toBe(expected)
})

test('requires payee, branch and contract for an entrusted payment, but no identity number if the payee is a company', () => {
  const transport = { productType: 'GRAINA_TRANSPORT', productNo: 'ZF0710B0200' }
  const transportFields = { capital: '400000', pledgeProofList: [{ filePath: 'a', fileName: 'a.pdf' }] }
  // 400,000 reaches the individual's threshold of 300,000. The six errors are payee name, account,
  // identity number, bank, contract files and the lender's branch.
  expect(getErrors(transportFields, transport, 900_000)).toHaveLength(6)
  const trustee = {
    ...form().trustee,
    trusteePayType: 'ENTERPRISE' as const,
    trusteeName: '种子公司',
    trusteeAccount: '62',
    depositBank: '支行',
    bankLiaisonNumber: '1',
    fileList: [{ path: 'b', id: 'b' }],
  }
  expect(getErrors({ ...transportFields, trustee, mainNo: '2' }, transport, 900_000)).toEqual([])
})

test('requires a bank card, unless the loan is paid to another account', () => {
  const noAccount = { accountPayee: '', accountName: '', accountBank: '' }
  // The proof file is passed for every product because grain in transit requires one, and its
  // error would otherwise hide the result for the card.
  const errorsWithoutAccount = (overrides: Partial<LoanProduct>, receipts: Collateral[] = [receipt]) =>
    getErrors({ pledgeProofList: [{ filePath: 'a', fileName: 'a.pdf' }] }, overrides, 60_000, receipts, noAccount)
  const missingCardError = ['请先绑定银行卡，借款会付到这张卡上']
  expect(errorsWithoutAccount({})).toEqual(missingCardError)
  // Loans on grain in transit aren't paid to the borrower's bank card.
  expect(errorsWithoutAccount({ productType: 'GRAINA_TRANSPORT', entrustedPaymentAmountPerson: undefined })).toEqual([])
  expect(errorsWithoutAccount({ productType: 'AGENCY_PROCUREMENT' })).toEqual(missingCardError)
  expect(errorsWithoutAccount({ productType: 'AGENCY_PROCUREMENT' }, [{ ...receipt, secondPartyContactTrustee: '粮贸公司' }])).toEqual([])
})

const createInput = (overrides: Partial<ApplicationInput> = {}): ApplicationInput => ({
  product,
  form: form(),
  originalForm: createLoanForm(0),
  customer: { customerId: 'c1', customerName: '王', customerPhone: '199' } as CustomerRecord,
  itemList: [receipt],
  maxCapital: 49_105.35,
  loanableAmount: 49_105.35,
  isEnterprise: false,
  endRate: 4.35,
  interest: 2131.5,
  account,
  selectCompanyName: 'CC-1',
  mainName: '',
  creditPerMu: 0,
  ...overrides,
})

test('sends the fields that belong to the type of product', () => {
  expect(createLoanApplication(createInput())).toMatchObject({
    creditId: 'credit-9',
    maxCreditAmount: 49_105.35,
    accountabilityFlag: false,
    pledgeNum: 30.5,
    allAmount: 30.5,
    estimatedVal: 70_150.5,
    warehouseReceiptList: [{ id: '11', warehouseReceiptStatus: 'NORMAL' }],
    agreementSn: 'CC-1',
  })
  const proof = { filePath: 'p', fileName: 'p.pdf', type: 'LOAN_PELLIN_PLEDGE_FILE', refId: null }
  const trustee = { ...form().trustee, fileList: [{ path: '', id: 'c', name: 'c.jpg' }] }
  // A threshold of 0 counts as set, so even 49,000 is entrusted and the contract picture of
  // `trustee` is sent.
  const transport = createLoanApplication(
    createInput({
      product: { ...product, productType: 'GRAINA_TRANSPORT', entrustedPaymentAmountPerson: 0 },
      form: form({ pledgeProofList: [proof], trustee }),
      itemList: [
        { id: '5', contractId: '8', contractNo: 'YS', sn: 'ZY', amount: 620, amountUnit: '吨', actualEstimateValue: 9, consignorId: '77' },
      ],
    }),
  )
  expect(transport.fileList.map(({ fileName, type }) => [fileName, type])).toEqual([
    ['p.pdf', 'LOAN_PELLIN_PLEDGE_FILE'],
    ['c.jpg', 'LOAN_PELLIN_CONTRACT_FILE'],
  ])
  // The item has no `pledgeConfirmNo`, so `pledgeContractNo` falls back to its `sn`.
  expect(transport).toMatchObject({ consignorId: '77', contractId: '8', pledgeContractNo: 'ZY', pledgeProofList: [proof], orderList: null })
  expect(transport.warehouseReceiptList).toEqual([expect.objectContaining({ pledgeId: '5', shipmentQuantity: 620, pledgeLevel: null })])
  const planting = createLoanApplication(
    createInput({ product: { ...product, productType: 'PLANTING_LOAN' }, itemList: [{ id: '1', totalGroundArea: 120 }], creditPerMu: 500 }),
  )
  expect(planting).toMatchObject({ totalMu: 120, pledgeNum: 1, estimatedVal: 60_000 })
  // If the credit per mu is unknown, the value of the land is unknown too, not 0.
  const withoutCreditPerMu = createLoanApplication(
    createInput({
      product: { ...product, productType: 'PLANTING_LOAN' },
      itemList: [{ id: '1', totalGroundArea: 120 }],
      creditPerMu: undefined,
      loanableAmount: undefined,
    }),
  )
  expect([withoutCreditPerMu.estimatedVal, withoutCreditPerMu.maxCreditAmount]).toEqual([undefined, undefined])
  // One receipt without a value makes the total value unknown, while the quantities still add up:
  // 30.5 + 20 = 50.5.
  expect(createLoanApplication(createInput({ itemList: [receipt, { id: '12', amount: 20 }] }))).toMatchObject({
    pledgeNum: 50.5,
    estimatedVal: undefined,
  })
})

test('doesn’t send a payee that the form no longer shows, and keeps the files of an edited application', () => {
  const trustee = { ...form().trustee, trusteeName: '种子公司', trusteeAccount: '62' }
  // 49,000 is below the threshold, so the payee fields come from an empty form instead of the
  // typed ones.
  expect(createLoanApplication(createInput({ form: form({ trustee }) }))).toMatchObject({ trusteeName: '', trusteeAccount: '' })

  // The lender has returned a loan to a third party, and the user lowers the amount so far that the loan is paid to their own card.
  const submittedFile = { filePath: '/files/1', fileName: '合同.jpg', type: null, refId: null }
  const returnedForm = createLoanForm(12, {
    capital: 600_000,
    loanLife: 6,
    remark: '买种子',
    trusteeName: '种子公司',
    trusteeAccount: '62',
    depositBank: '支行',
    bankLiaisonNumber: '1',
    fileList: [{ ...submittedFile, fileFullPath: '/files/1?expires=9' }],
  } as never)
  expect(returnedForm).toMatchObject({ capital: '600000.00', loanLife: 6, trustee: { trusteeName: '种子公司' } })
  const correctedForm = { ...returnedForm, capital: '49000.00' }
  // The payee is blanked, but the files are taken from `originalForm`. Their path is the picture's
  // `id`, which lacks the expiring query, so it equals the submitted path.
  expect(
    createLoanApplication(createInput({ product: { ...product, id: 'loan-4' }, form: correctedForm, originalForm: returnedForm })),
  ).toMatchObject({
    creditId: 'loan-4',
    trusteeName: '',
    trusteeAccount: '',
    depositBank: '',
    bankLiaisonNumber: '',
    fileList: [submittedFile],
  })
})

// A name without a dot is treated as its own extension, so "pdf" passes.
test.each([
  ['REPORT.PDF', true],
  ['仓单.jpeg', true],
  ['contract.docx', false],
  ['pdf', true],
])('checks whether %s is an allowed file', (name, isAllowed) => expect(isAllowedFile(name)).toBe(isAllowed))
