import { expect, test } from 'vitest'
import type { CustomerRecord } from '@/store/finance.store'
import type { Collateral } from './collateralOf'
import { applicationFrom, isEntrusted, isProof, loanErrors, loanForm } from './loanForm'
import type { LoanForm, LoanParts } from './loanForm'
import type { LoanProduct } from './loanProduct'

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
const form = (fields: Partial<LoanForm> = {}): LoanForm => ({ ...loanForm(12), capital: '49000.00', remark: '买种子', ...fields })

const account = { accountPayee: '622', accountName: '王', accountBank: '农行' }
const errorsOf = (
  fields: Partial<LoanForm>,
  more: Partial<LoanProduct> = {},
  maxCapital = 60_000,
  itemList: Collateral[] = [receipt],
  own = account,
) => {
  const errors = loanErrors(form(fields), { product: { ...product, ...more }, isEnterprise: false, itemList, maxCapital, account: own })
  return Object.values(errors).filter(Boolean)
}

test.each([
  ['', ['请填写借款金额']],
  ['0.00', ['借款金额不能小于1000']],
  ['999.99', ['借款金额不能小于1000']],
  ['1000', []],
  ['60000.01', ['借款金额最多60000.00']],
  ['012', ['请填写正确的申请金额']],
])('an amount of "%s"', (capital, told) => expect(errorsOf({ capital })).toEqual(told))

test('a loan names what it is for and what secures it; planting loans are limited by their land', () => {
  expect(errorsOf({ remark: ' ' })).toEqual(['请填借款用途'])
  expect(errorsOf({ capital: '1000000' }, {}, 0, [])).toContain('请选择仓单')
  expect(errorsOf({}, { productType: 'DYNAMIC_PLEDGE', creditType: 1 }, 60_000, [])).toEqual([])
  expect(errorsOf({ capital: '60000.01' }, { productType: 'PLANTING_LOAN' })).toEqual(['申请金额最多60000', '请选择担保方式'])
})

test.each([
  ['receipts at the threshold', {}, 500_000, true, false],
  ['receipts above it', {}, 500_000.01, true, true],
  ['receipts of a product that is handled elsewhere', { isOnlineProduct: 0 }, 800_000, true, false],
  ['an enterprise with grain under way, at its threshold', { productType: 'GRAINA_TRANSPORT' }, 500_000, true, true],
  ['a person with grain under way, at theirs', { productType: 'GRAINA_TRANSPORT' }, 300_000, false, true],
  [
    'grain under way without a threshold',
    { productType: 'GRAINA_TRANSPORT', entrustedPaymentAmountPerson: undefined },
    800_000,
    false,
    false,
  ],
])('entrusted payment: %s', (_case, more, capital, isEnterprise, expected) => {
  expect(isEntrusted({ ...product, ...more }, capital, isEnterprise)).toBe(expected)
})

test('an entrusted payment needs its payee, branch and contract; a company needs no identity number', () => {
  const transport = { productType: 'GRAINA_TRANSPORT', productNo: 'ZF0710B0200' }
  const paid = { capital: '400000', pledgeProofList: [{ filePath: 'a', fileName: 'a.pdf' }] }
  expect(errorsOf(paid, transport, 900_000)).toHaveLength(6)
  const trustee = {
    ...form().trustee,
    trusteePayType: 'ENTERPRISE' as const,
    trusteeName: '种子公司',
    trusteeAccount: '62',
    depositBank: '支行',
    bankLiaisonNumber: '1',
    fileList: [{ path: 'b', id: 'b' }],
  }
  expect(errorsOf({ ...paid, trustee, mainNo: '2' }, transport, 900_000)).toEqual([])
})

test('no loan without somebody to pay', () => {
  const nobody = { accountPayee: '', accountName: '', accountBank: '' }
  const told = (more: Partial<LoanProduct>, receipts: Collateral[] = [receipt]) =>
    errorsOf({ pledgeProofList: [{ filePath: 'a', fileName: 'a.pdf' }] }, more, 60_000, receipts, nobody)
  const first = ['请先绑定银行卡，借款会付到这张卡上']
  expect(told({})).toEqual(first)
  // What is lent on grain under way isn't paid to a card of the borrower's.
  expect(told({ productType: 'GRAINA_TRANSPORT', entrustedPaymentAmountPerson: undefined })).toEqual([])
  expect(told({ productType: 'AGENCY_PROCUREMENT' })).toEqual(first)
  expect(told({ productType: 'AGENCY_PROCUREMENT' }, [{ ...receipt, secondPartyContactTrustee: '粮贸公司' }])).toEqual([])
})

const parts = (more: Partial<LoanParts> = {}): LoanParts => ({
  product,
  form: form(),
  before: loanForm(0),
  customer: { customerId: 'c1', customerName: '王', customerPhone: '199' } as CustomerRecord,
  itemList: [receipt],
  maxCapital: 49_105.35,
  loanable: 49_105.35,
  isEnterprise: false,
  endRate: 4.35,
  interest: 2131.5,
  account,
  selectCompanyName: 'CC-1',
  mainName: '',
  permu: 0,
  ...more,
})

test('each kind of product is sent what belongs to it', () => {
  expect(applicationFrom(parts())).toMatchObject({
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
  const transport = applicationFrom(
    parts({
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
  expect(transport).toMatchObject({ consignorId: '77', contractId: '8', pledgeContractNo: 'ZY', pledgeProofList: [proof], orderList: null })
  expect(transport.warehouseReceiptList).toEqual([expect.objectContaining({ pledgeId: '5', shipmentQuantity: 620, pledgeLevel: null })])
  const planting = applicationFrom(
    parts({ product: { ...product, productType: 'PLANTING_LOAN' }, itemList: [{ id: '1', totalGroundArea: 120 }], permu: 500 }),
  )
  expect(planting).toMatchObject({ totalMu: 120, pledgeNum: 1, estimatedVal: 60_000 })
  // Land isn't worth nothing because the platform doesn't say what it brings.
  const unknown = applicationFrom(
    parts({
      product: { ...product, productType: 'PLANTING_LOAN' },
      itemList: [{ id: '1', totalGroundArea: 120 }],
      permu: undefined,
      loanable: undefined,
    }),
  )
  expect([unknown.estimatedVal, unknown.maxCreditAmount]).toEqual([undefined, undefined])
  expect(applicationFrom(parts({ itemList: [receipt, { id: '12', amount: 20 }] }))).toMatchObject({
    pledgeNum: 50.5,
    estimatedVal: undefined,
  })
})

test('nobody is paid whom the form no longer shows, and a change keeps its files', () => {
  const trustee = { ...form().trustee, trusteeName: '种子公司', trusteeAccount: '62' }
  expect(applicationFrom(parts({ form: form({ trustee }) }))).toMatchObject({ trusteeName: '', trusteeAccount: '' })

  const sent = { filePath: '/files/1', fileName: '合同.jpg', type: null, refId: null }
  const back = loanForm(12, {
    capital: 49_050,
    loanLife: 6,
    remark: '买种子',
    fileList: [{ ...sent, fileFullPath: '/files/1?expires=9' }],
  } as never)
  expect(back).toMatchObject({ capital: '49050.00', loanLife: 6 })
  expect(applicationFrom(parts({ product: { ...product, id: 'loan-4' }, form: back, before: back }))).toMatchObject({
    creditId: 'loan-4',
    fileList: [sent],
  })
})

test.each([
  ['REPORT.PDF', true],
  ['仓单.jpeg', true],
  ['contract.docx', false],
  ['pdf', true],
])('%s as a proof', (name, fits) => expect(isProof(name)).toBe(fits))
