// Credits and loans as the platform's calls answer them.
import type {
  ApplicationRecord,
  CollateralReceipt,
  CreditReceipt,
  CreditRecord,
  FinanceProduct,
  Loan,
  LoanDetail,
  PledgedContract,
  PledgedReceipt,
  ShippingContract,
  ShippingPledge,
  StockWarning,
} from '@/api/finance'
import { add } from '@/utils/decimal'
import { day } from '../../core'
import type { World } from '../../core'
import { storeDocument } from '../../pages/documents'
import { toTonnes } from '../store'
import type { Receipt } from '../store'
import {
  requestedAmount,
  drawnAmount,
  isPaidOut,
  availableCredit,
  maxLoanAmountOn,
  totalInterest,
  missingCollateralValue,
  owedCapital,
  pledgedReceipts,
  pricePerTonne,
  protectionNumber,
  remainingDebt,
  receiptValue,
  totalValue,
} from './records'
import type { CreditLine, FinanceRecords, FinLoan, LoanContract } from './records'
import type { Product } from './products'

/** A credit line as the portal shows it: the product, and how much of it is left. */
export function toCreditProduct(book: FinanceRecords, credit: CreditLine): FinanceProduct {
  const left = availableCredit(book, credit)
  return {
    ...credit.product,
    id: credit.id,
    creditId: credit.id,
    creditStatus: credit.status,
    // Its lender has looked at the customer.
    isSupple: 1,
    // Whoever has a line borrows within it, also where the product doesn't ask for one.
    creditType: 1,
    creditEndDate: credit.endsOn,
    creditLimit: credit.limit,
    creditAmount: credit.limit,
    passCreditLimit: credit.limit,
    creditUnused: left,
    canLoanAmount: left,
    loanAmount: drawnAmount(book, credit),
    waitRefundAmount: drawnAmount(book, credit),
    applyLoanAmount: requestedAmount(book, credit),
    agreementSn: credit.agreementSn,
  }
}

export const toCollateralReceipt = (receipt: Receipt): CollateralReceipt => ({
  id: receipt.id,
  sn: receipt.number,
  agreementSn: receipt.protocolCode,
  hoardingSpaceName: receipt.site.name,
  warehouseName: receipt.site.name,
  companyName: receipt.site.companyName,
  secondPartyContactTrustee: receipt.site.companyName,
  grainVarietyName: receipt.grain,
  specificationName: receipt.grain,
  amount: toTonnes(receipt.kilograms),
  amountUnit: '吨',
  appraisalPrice: receiptValue(receipt),
  actualReferenceValue: pricePerTonne(receipt),
  actualEstimateValue: receiptValue(receipt),
  pledgeRate: 70,
  warehouseReceiptStatus: 'NORMAL',
  billingDate: receipt.issuedAt,
})

export const toCreditReceipt = (receipt: Receipt): CreditReceipt => ({
  sn: receipt.number,
  billingDate: receipt.issuedAt,
  varietyPropertyName: receipt.grain,
  varietyName: receipt.grain,
  amount: toTonnes(receipt.kilograms),
  amountUnit: '吨',
  referencePrice: pricePerTonne(receipt),
  assessPrice: pricePerTonne(receipt),
  pledgeAmount: toTonnes(receipt.kilograms),
})

export const toPledgedReceipt = (receipt: Receipt): PledgedReceipt => ({
  id: receipt.id,
  sn: receipt.number,
  grainVarietyName: receipt.grain,
  grainCommName: `${receipt.grain}（${receipt.site.simpleName}）`,
  storageStart: receipt.openedAt.slice(0, 10),
  amount: toTonnes(receipt.kilograms),
  amountUnit: '吨',
  pledgePrice: pricePerTonne(receipt),
  appraisalPrice: receiptValue(receipt),
  pledgeRate: 70,
  isSecondPledge: 0,
})

export function toCreditApplication({ product, ...credit }: CreditLine): ApplicationRecord {
  return {
    id: credit.id,
    busiType: 'CREDIT',
    applyStatus: credit.status,
    productId: product.productId,
    productName: product.productName,
    funderName: product.funderName,
    applyNo: credit.number,
    replyAmount: ['EFFECTIVE', 'TOBE_SIGNED'].includes(credit.status) ? credit.limit : 0,
    createdTime: credit.appliedAt,
    lastModifiedTime: credit.changedAt,
    applyOpinion: credit.reviewComment,
    bankProductType: product.bankProductType,
    psbcFlag: product.psbcFlag,
    isPortfolioLoans: product.isPortfolioLoans,
  }
}

/** A record that is opened to be changed is the form's product as well. */
export function toLoanApplication(book: FinanceRecords, { product, ...loan }: FinLoan): ApplicationRecord & FinanceProduct {
  const credit = book.credits.find(({ id }) => id === loan.creditId)
  return {
    ...(credit ? toCreditProduct(book, credit) : product),
    id: loan.id,
    creditId: loan.creditId,
    busiType: 'LOAN',
    applyStatus: loan.status,
    applyNo: loan.number,
    applyAmount: loan.capital,
    replyAmount: loan.replyCapital,
    createdTime: loan.appliedAt,
    lastModifiedTime: loan.changedAt,
    applyOpinion: loan.reviewComment,
    taskNameCode: '1',
  }
}

export function toLoanRow(one: FinLoan): Loan {
  const { product, ...loan } = one
  const interest = totalInterest(one)
  const repaid = add(0, ...loan.repayments.map(({ repaymentTotal }) => repaymentTotal))
  return {
    id: loan.id,
    productId: product.productId,
    productName: product.productName,
    productType: product.productType,
    loanStatus: loan.status,
    loanNo: loan.number,
    createdTime: loan.appliedAt,
    applyLoanDate: loan.appliedAt.slice(0, 10),
    funderId: product.funderId,
    funderName: product.funderName,
    entShortName: product.funderName,
    capital: loan.capital,
    replyCapital: loan.replyCapital,
    replyLoanDate: loan.paidOn,
    registerLoanDate: loan.paidOn,
    expireDate: loan.dueOn,
    nowDate: day(),
    isOnlineProduct: product.isOnlineProduct,
    replyInterestRate: loan.rate,
    replyInterest: interest,
    interest,
    // Of a settled loan it says what was repaid.
    remainNeedPay: loan.status === 'CLOSEOFF' ? repaid : remainingDebt(one),
    repaymentInterest: add(0, ...loan.repayments.map(({ repaymentInterest }) => repaymentInterest)),
    repaymentTotalAmount: repaid,
    repaymentCount: loan.repayments.length,
    repaymentDay: loan.dueOn ? Number(loan.dueOn.slice(8)) : product.repaymentDay,
    bankProductType: product.bankProductType,
    clientType: 'APP',
  }
}

/** The pledged contracts of a loan on grain under way, which isn't in store. */
const cargoOf = ({ form }: FinLoan) =>
  ((form.warehouseReceiptList ?? []) as PledgedContract[]).map((one): CollateralReceipt & PledgedContract => ({
    ...one,
    id: one.pledgeId ?? '',
    sn: one.pledgeConfirmNo ?? '',
    agreementSn: one.contractNo ?? '',
    grainVarietyName: one.varietyName ?? '',
    amount: one.shipmentQuantity ?? 0,
    amountUnit: '吨',
    actualEstimateValue: one.selectedContractValue ?? 0,
    billingDate: one.contractSignDate ?? '',
  }))

export function toLoanDetail(world: World, book: FinanceRecords, loan: FinLoan): LoanDetail {
  const { product, form, files, payouts, repayments, reviewComment } = loan
  const credit = book.credits.find(({ id }) => id === loan.creditId)
  return {
    ...(form as Partial<LoanDetail>),
    ...toLoanRow(loan),
    creditId: credit?.id,
    creditUnused: credit && availableCredit(book, credit),
    loanLife: loan.months,
    remark: loan.purpose,
    repaymentType: product.repaymentType,
    replyInterestRateFloat: loan.rate,
    pledgeRate: product.pledgeRate,
    bankOfDeposit: product.bankOfDeposit,
    bankOfDepositNum: product.bankOfDepositNum,
    fileList: files.map((file) => ({ ...file, fileFullPath: file.filePath })),
    warehouseReceiptList:
      product.productType === 'GRAINA_TRANSPORT'
        ? cargoOf(loan)
        : pledgedReceipts(world, loan).map((receipt) => ({
            ...toCollateralReceipt(receipt),
            warehouseReceiptStatus: 'PLEDGE',
            expectedLoanAmount: maxLoanAmountOn([receipt], product, protectionNumber(loan)),
          })),
    finLoanAuditList: reviewComment ? [{ auditIdea: reviewComment }] : [],
    finLoanRegisterList: payouts,
    finRepaymentRegisterList: repayments,
  }
}

// ---- the Corvyn portal ----

/** Only some lenders have drawn how it is done. */
const guidesOf = ({ funderId }: Product) => {
  const guide = (name: string) => (funderId === '301' ? `/pictures/static/content/flow-${name}.svg` : undefined)
  return { creditUrl: guide('credit'), loanUrl: guide('loan'), repayUrl: guide('repay') }
}

/** The portal speaks of capital alone. */
export const toPortalLoan = (loan: FinLoan): Loan => ({
  ...toLoanRow(loan),
  ...guidesOf(loan.product),
  entLogoUrl: loan.product.entLogoUrl,
  remainNeedPay: owedCapital(loan),
})

function shipmentOf(loan: FinLoan): ShippingContract {
  const cargo = (loan.form.warehouseReceiptList ?? []) as ShippingPledge[]
  const [, departurePlace, destinationPlace] = /(\S+)至(\S+)/.exec(cargo[0]?.title ?? '') ?? []
  return {
    contractNo: cargo[0]?.contractNo,
    departurePlace,
    destinationPlace,
    shipmentMethods: '铁路运输',
    commodityName: cargo[0]?.varietyName,
    contractStatus: loan.status === 'CLOSEOFF' ? 'INVALID' : 'EFFECTIVE',
    attachmentList: [{ fileUrl: loan.contracts[0]?.contractFullPath }],
    pledgeList: cargo.map((one) => ({
      pledgeConfirmNo: one.pledgeConfirmNo,
      pledgeTotalMount: one.shipmentQuantity,
      pledgeTotalAmount: one.selectedContractValue,
    })),
  }
}

export function toPortalDetail(world: World, book: FinanceRecords, loan: FinLoan): LoanDetail {
  const detail = { ...toLoanDetail(world, book, loan), ...toPortalLoan(loan), entInfo: { entLogoUrl: loan.product.entLogoUrl } }
  if (loan.product.productType !== 'GRAINA_TRANSPORT') {
    // The phone's own browser fetches the list, by the loan alone.
    const rows = (detail.warehouseReceiptList ?? []).map(
      ({ sn, warehouseName, grainVarietyName, amount }) => `${sn}　${warehouseName}　${grainVarietyName}　${amount}吨`,
    )
    storeDocument(
      { title: '质物清单', signer: String(loan.form.customerName ?? ''), paragraphs: [`借款单号：${loan.number}`, ...rows] },
      loan.id,
    )
    const returned = loan.returnedReceipts.map((receipt) => ({ ...toCollateralReceipt(receipt), warehouseReceiptStatus: 'VOIDED' }))
    return { ...detail, warehouseReceiptList: [...(detail.warehouseReceiptList ?? []), ...returned] }
  }
  return { ...detail, warehouseReceiptList: undefined, finShippingContractDTO: shipmentOf(loan) }
}

export const toCreditRecord = (book: FinanceRecords, { product, ...credit }: CreditLine): CreditRecord => ({
  funderName: product.funderName,
  productName: product.productName,
  productType: product.productType,
  entLogoUrl: product.entLogoUrl,
  creditUrl: guidesOf(product).creditUrl,
  creditStatus: credit.status,
  createdTime: credit.appliedAt,
  creditStartTime: credit.changedAt.slice(0, 10),
  creditEndTime: credit.endsOn,
  passCreditLimit: credit.limit,
  creditUnused: availableCredit(book, { product, ...credit }),
})

export const toStockWarning = (world: World, loan: FinLoan): StockWarning => ({
  dataType: 'LOAN',
  businessId: loan.id,
  businessNo: loan.number,
  productId: loan.product.productId,
  productName: loan.product.productName,
  applyDate: loan.appliedAt.slice(0, 10),
  funderName: loan.product.funderName,
  loanAmountTotal: owedCapital(loan),
  pledgePriceTotal: totalValue(pledgedReceipts(world, loan)),
  waitPledgePriceTotal: missingCollateralValue(world, loan),
  // How much of what it should be worth the grain is worth now.
  warningLine: Math.round(
    (100 * totalValue(pledgedReceipts(world, loan))) / add(totalValue(pledgedReceipts(world, loan)), missingCollateralValue(world, loan)),
  ),
  pledgeRate: loan.product.pledgeRate,
  bankOfDeposit: loan.product.bankOfDeposit,
  bankOfDepositNum: loan.product.bankOfDepositNum,
})

const paperStates = { TO_BE_SIGNED: '待签署', SIGNING: '签署中', SIGNATURE_COMPLETED: '已签署', REFUSAL_TO_SIGN: '拒绝签署' }
export const toContractRow = (paper: LoanContract) => ({ ...paper, bizStatusDesc: paperStates[paper.bizStatus] })

/** Loans whose time to repay ends within so many days; with 0 those whose time has passed. */
export const loansDueWithin = ({ loans }: FinanceRecords, days: number) =>
  loans.filter((loan) => isPaidOut(loan) && !!loan.dueOn && (days ? loan.dueOn >= day() && loan.dueOn <= day(days) : loan.dueOn < day()))

export const totalDebt = (loans: FinLoan[]) => add(0, ...loans.map(remainingDebt))
export const totalOwedCapital = (loans: FinLoan[]) => add(0, ...loans.map(owedCapital))
export const totalAvailableCredit = (book: FinanceRecords) =>
  add(0, ...book.credits.filter(({ status }) => status === 'EFFECTIVE').map((credit) => availableCredit(book, credit)))
