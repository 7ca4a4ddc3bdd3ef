// Converts credit lines and loans to the format of the finance platform's responses.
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
  CollateralWarning,
} from '@/api/finance'
import { add } from '@/utils/decimal'
import { getDateFromToday } from '../../core'
import type { User } from '../../core'
import { storeDocument } from '../../pages/documents'
import { toTonnes } from '../store'
import type { Receipt } from '../store'
import {
  getRequestedAmount,
  calculateDrawnAmount,
  isPaidOut,
  calculateAvailableCredit,
  calculateMaxLoanAmountOn,
  calculateTotalInterest,
  calculateMissingCollateralValue,
  calculateOwedCapital,
  listPledgedReceipts,
  getPricePerTonne,
  getProtectionNumber,
  calculateRemainingDebt,
  calculateReceiptValue,
  calculateTotalValue,
} from './records'
import type { CreditLine, FinanceRecords, FinanceLoan, LoanContract } from './records'
import type { Product } from './products'

/** The product of a credit line, with the amounts that are used and available. */
export function toCreditProduct(records: FinanceRecords, creditLine: CreditLine): FinanceProduct {
  // The available credit is calculated once, because `creditUnused` and `canLoanAmount` must
  // report the same figure.
  const available = calculateAvailableCredit(records, creditLine)
  // The product is spread first so that the fields below win. With the spread last, a product
  // field of the same name, such as `id`, would replace the credit line's value.
  return {
    ...creditLine.product,
    id: creditLine.id,
    creditId: creditLine.id,
    creditStatus: creditLine.status,
    // 1: no further documents are needed.
    isSupple: 1,
    // 1: loans are taken within the credit line, also for products that don't require one.
    creditType: 1,
    creditEndDate: creditLine.endsOn,
    creditLimit: creditLine.limit,
    creditAmount: creditLine.limit,
    passCreditLimit: creditLine.limit,
    creditUnused: available,
    canLoanAmount: available,
    loanAmount: calculateDrawnAmount(records, creditLine),
    waitRefundAmount: calculateDrawnAmount(records, creditLine),
    applyLoanAmount: getRequestedAmount(records, creditLine),
    agreementSn: creditLine.agreementSn,
  }
}

/**
 * `appraisalPrice` and `actualEstimateValue` hold the value of the whole receipt, while
 * `actualReferenceValue` is the price of one tonne. The status `NORMAL` is only a default:
 * `toLoanDetail` overwrites it with `PLEDGE`, and `toPortalDetail` with `VOIDED` for returned
 * receipts. The rate of 70 is fixed here and doesn't follow the `pledgeRate` of a product.
 */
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
  appraisalPrice: calculateReceiptValue(receipt),
  actualReferenceValue: getPricePerTonne(receipt),
  actualEstimateValue: calculateReceiptValue(receipt),
  pledgeRate: 70,
  warehouseReceiptStatus: 'NORMAL',
  billingDate: receipt.issuedAt,
})

/**
 * Both price fields are per tonne here, unlike in `toCollateralReceipt`, where the appraisal
 * covers the whole receipt. The full weight is offered as collateral, so `amount` and
 * `pledgeAmount` are equal.
 */
export const toCreditReceipt = (receipt: Receipt): CreditReceipt => ({
  sn: receipt.number,
  billingDate: receipt.issuedAt,
  varietyPropertyName: receipt.grain,
  varietyName: receipt.grain,
  amount: toTonnes(receipt.kilograms),
  amountUnit: '吨',
  referencePrice: getPricePerTonne(receipt),
  assessPrice: getPricePerTonne(receipt),
  pledgeAmount: toTonnes(receipt.kilograms),
})

/**
 * `storageStart` is the day part of `openedAt`, its first ten characters, and not the day on which
 * the receipt was issued. `pledgePrice` is per tonne, and `appraisalPrice` is for the whole
 * receipt.
 */
export const toPledgedReceipt = (receipt: Receipt): PledgedReceipt => ({
  id: receipt.id,
  sn: receipt.number,
  grainVarietyName: receipt.grain,
  grainCommName: `${receipt.grain}（${receipt.site.simpleName}）`,
  storageStart: receipt.openedAt.slice(0, 10),
  amount: toTonnes(receipt.kilograms),
  amountUnit: '吨',
  pledgePrice: getPricePerTonne(receipt),
  appraisalPrice: calculateReceiptValue(receipt),
  pledgeRate: 70,
  isSecondPledge: 0,
})

/**
 * Taking `product` out of the parameter leaves only the line's own fields in `creditLine`. The
 * product's fields are then picked one by one, so the application doesn't carry the whole product
 * as the result of `toLoanApplication` does.
 */
export function toCreditApplication({ product, ...creditLine }: CreditLine): ApplicationRecord {
  // `replyAmount` shows the limit only once it is granted. A line with a limit of 500000 reports
  // 500000 while it is `TOBE_SIGNED` or `EFFECTIVE`, and 0 in every other status.
  return {
    id: creditLine.id,
    busiType: 'CREDIT',
    applyStatus: creditLine.status,
    productId: product.productId,
    productName: product.productName,
    funderName: product.funderName,
    applyNo: creditLine.number,
    replyAmount: ['EFFECTIVE', 'TOBE_SIGNED'].includes(creditLine.status) ? creditLine.limit : 0,
    createdTime: creditLine.appliedAt,
    lastModifiedTime: creditLine.changedAt,
    applyOpinion: creditLine.reviewComment,
    bankProductType: product.bankProductType,
    psbcFlag: product.psbcFlag,
    isPortfolioLoans: product.isPortfolioLoans,
  }
}

/** Converts a loan application, and adds the product's fields. The app's form needs them when the customer changes the application. */
export function toLoanApplication(records: FinanceRecords, { product, ...loan }: FinanceLoan): ApplicationRecord & FinanceProduct {
  // This is undefined if no credit line has the loan's `creditId`. The result then starts from the
  // loan's own product and lacks the amounts that `toCreditProduct` adds.
  const creditLine = records.creditLines.find(({ id }) => id === loan.creditId)
  // The loan's fields must follow the spread, because `toCreditProduct` sets `id` and `creditId`
  // to the credit line's id. Amounts that aren't overwritten, such as `loanAmount` and
  // `applyLoanAmount`, still describe the whole credit line, while `applyAmount` and `replyAmount`
  // belong to this loan.
  return {
    ...(creditLine ? toCreditProduct(records, creditLine) : product),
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

/**
 * The other loan views build on this row: `toLoanDetail` and `toPortalLoan` spread it and then add
 * or replace fields. A field that is changed here therefore changes in the list, the detail and
 * the portal.
 */
export function toLoanRow(finLoan: FinanceLoan): Loan {
  // The whole `finLoan` is kept next to its parts, because the calculations in `./records` take
  // the loan together with its product.
  const { product, ...loan } = finLoan
  const interest = calculateTotalInterest(finLoan)
  // The leading 0 gives `add` an argument even if the loan has no repayments yet.
  const repaid = add(0, ...loan.repayments.map(({ repaymentTotal }) => repaymentTotal))
  // `repaymentDay` is cut from the due date: `2027-03-05` gives `05`, and `Number` turns it into
  // 5. A loan without a due date falls back to the product's repayment day.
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
    replyLoanDate: loan.paidOutOn,
    registerLoanDate: loan.paidOutOn,
    expireDate: loan.dueOn,
    nowDate: getDateFromToday(),
    isOnlineProduct: product.isOnlineProduct,
    replyInterestRate: loan.rate,
    replyInterest: interest,
    interest,
    // For a loan that is fully repaid, this field holds the repaid amount.
    remainNeedPay: loan.status === 'CLOSEOFF' ? repaid : calculateRemainingDebt(finLoan),
    repaymentInterest: add(0, ...loan.repayments.map(({ repaymentInterest }) => repaymentInterest)),
    repaymentTotalAmount: repaid,
    repaymentCount: loan.repayments.length,
    repaymentDay: loan.dueOn ? Number(loan.dueOn.slice(8)) : product.repaymentDay,
    bankProductType: product.bankProductType,
    clientType: 'APP',
  }
}

/** The contracts for grain in transit that secure the loan. */
const getTransitContracts = ({ form }: FinanceLoan) =>
  ((form.warehouseReceiptList ?? []) as PledgedContract[]).map((contract): CollateralReceipt & PledgedContract => ({
    ...contract,
    id: contract.pledgeId ?? '',
    sn: contract.pledgeConfirmNo ?? '',
    agreementSn: contract.contractNo ?? '',
    grainVarietyName: contract.varietyName ?? '',
    amount: contract.shipmentQuantity ?? 0,
    amountUnit: '吨',
    actualEstimateValue: contract.selectedContractValue ?? 0,
    billingDate: contract.contractSignDate ?? '',
  }))

/**
 * Combines three layers, and later ones win: the loan's form, the row from `toLoanRow`, and the
 * fields that are set here. A value in the form can therefore never replace the status or an
 * amount that was calculated from the records.
 */
export function toLoanDetail(user: User, records: FinanceRecords, loan: FinanceLoan): LoanDetail {
  const { product, form, files, payouts, repayments, reviewComment } = loan
  // `creditId` is taken from the line that is found, not from the loan. If there is no such line,
  // both `creditId` and `creditUnused` are undefined.
  const creditLine = records.creditLines.find(({ id }) => id === loan.creditId)
  // For grain in transit the collateral comes from the contracts in the form, for other products
  // from the pledged receipts. Each receipt is passed to `calculateMaxLoanAmountOn` alone, in a
  // list of one, so `expectedLoanAmount` is that receipt's own share and not the total.
  return {
    ...(form as Partial<LoanDetail>),
    ...toLoanRow(loan),
    creditId: creditLine?.id,
    creditUnused: creditLine && calculateAvailableCredit(records, creditLine),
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
        ? getTransitContracts(loan)
        : listPledgedReceipts(user, loan).map((receipt) => ({
            ...toCollateralReceipt(receipt),
            warehouseReceiptStatus: 'PLEDGE',
            expectedLoanAmount: calculateMaxLoanAmountOn([receipt], product, getProtectionNumber(loan)),
          })),
    finLoanAuditList: reviewComment ? [{ auditIdea: reviewComment }] : [],
    finLoanRegisterList: payouts,
    finRepaymentRegisterList: repayments,
  }
}

// ---- the Corvyn portal ----

/** Pictures that explain how to apply, borrow and repay. Only one lender has them. */
const getGuides = ({ funderId }: Product) => {
  // The id is compared as a string. For every other lender the result is undefined, and the fields
  // that `getGuides` returns exist without a value.
  const getGuide = (name: string) => (funderId === '301' ? `/pictures/static/content/flow-${name}.svg` : undefined)
  return { creditUrl: getGuide('credit'), loanUrl: getGuide('loan'), repayUrl: getGuide('repay') }
}

/** In the Corvyn portal, `remainNeedPay` is the owed capital without interest. */
export const toPortalLoan = (loan: FinanceLoan): Loan => ({
  ...toLoanRow(loan),
  ...getGuides(loan.product),
  entLogoUrl: loan.product.entLogoUrl,
  remainNeedPay: calculateOwedCapital(loan),
})

/**
 * Describes the shipment from the entries in the loan's form. The contract's own fields come from
 * the first entry, and `pledgeList` has one item per entry. Without entries, those fields are
 * undefined and `pledgeList` is empty.
 */
function toShippingContract(loan: FinanceLoan): ShippingContract {
  const shippedGrain = (loan.form.warehouseReceiptList ?? []) as ShippingPledge[]
  // Splits a route at 至: the title `绥化至大连` gives `绥化` as the departure and `大连` as the
  // destination. `\S+` stops at spaces, so other words in the title stay out. If nothing matches,
  // `exec` returns null, the empty array takes its place, and both names are undefined.
  const [, departurePlace, destinationPlace] = /(\S+)至(\S+)/.exec(shippedGrain[0]?.title ?? '') ?? []
  // The contract counts as `EFFECTIVE` in every loan status except `CLOSEOFF`. `attachmentList`
  // always has one entry, whose `fileUrl` is undefined if the loan has no contracts.
  return {
    contractNo: shippedGrain[0]?.contractNo,
    departurePlace,
    destinationPlace,
    shipmentMethods: '铁路运输',
    commodityName: shippedGrain[0]?.varietyName,
    contractStatus: loan.status === 'CLOSEOFF' ? 'INVALID' : 'EFFECTIVE',
    attachmentList: [{ fileUrl: loan.contracts[0]?.contractFullPath }],
    pledgeList: shippedGrain.map((pledge) => ({
      pledgeConfirmNo: pledge.pledgeConfirmNo,
      pledgeTotalMount: pledge.shipmentQuantity,
      pledgeTotalAmount: pledge.selectedContractValue,
    })),
  }
}

/**
 * This does more than convert: for loans on stored grain, each call also stores the collateral
 * list as a document.
 */
export function toPortalDetail(user: User, records: FinanceRecords, loan: FinanceLoan): LoanDetail {
  // `toPortalLoan` must come after `toLoanDetail`. Both set `remainNeedPay`, and the portal needs
  // the owed capital, not the figure from `toLoanRow`.
  const detail = { ...toLoanDetail(user, records, loan), ...toPortalLoan(loan), entInfo: { entLogoUrl: loan.product.entLogoUrl } }
  if (loan.product.productType !== 'GRAINA_TRANSPORT') {
    // The phone's browser opens this document by the loan's id.
    const rows = (detail.warehouseReceiptList ?? []).map(
      ({ sn, warehouseName, grainVarietyName, amount }) => `${sn}　${warehouseName}　${grainVarietyName}　${amount}吨`,
    )
    // The rows were built before the returned receipts are added below, so the document lists only
    // the grain that is still pledged.
    storeDocument(
      { title: '质物清单', signer: String(loan.form.customerName ?? ''), paragraphs: [`借款单号：${loan.number}`, ...rows] },
      loan.id,
    )
    // Returned receipts stay visible in the portal. The status follows the spread because
    // `toCollateralReceipt` sets its own.
    const released = loan.returnedReceipts.map((receipt) => ({ ...toCollateralReceipt(receipt), warehouseReceiptStatus: 'VOIDED' }))
    return { ...detail, warehouseReceiptList: [...(detail.warehouseReceiptList ?? []), ...released] }
  }
  // `toLoanDetail` has put the transit contracts into `warehouseReceiptList`. The portal gets them
  // as a shipping contract instead, so the list is cleared explicitly.
  return { ...detail, warehouseReceiptList: undefined, finShippingContractDTO: toShippingContract(loan) }
}

/**
 * The product is separated from the line for the fields above, and joined to it again for
 * `calculateAvailableCredit`, which takes a complete credit line. `creditStartTime` is the day of
 * `changedAt`, so it moves whenever that timestamp does.
 */
export const toCreditRecord = (records: FinanceRecords, { product, ...creditLine }: CreditLine): CreditRecord => ({
  funderName: product.funderName,
  productName: product.productName,
  productType: product.productType,
  entLogoUrl: product.entLogoUrl,
  creditUrl: getGuides(product).creditUrl,
  creditStatus: creditLine.status,
  createdTime: creditLine.appliedAt,
  creditStartTime: creditLine.changedAt.slice(0, 10),
  creditEndTime: creditLine.endsOn,
  passCreditLimit: creditLine.limit,
  creditUnused: calculateAvailableCredit(records, { product, ...creditLine }),
})

/**
 * The required collateral is the pledged value plus the missing value. With 80000 pledged and
 * 20000 missing, `warningLine` is 100 * 80000 / 100000 = 80. It is 100 when nothing is missing.
 */
export const toCollateralWarning = (user: User, loan: FinanceLoan): CollateralWarning => ({
  dataType: 'LOAN',
  businessId: loan.id,
  businessNo: loan.number,
  productId: loan.product.productId,
  productName: loan.product.productName,
  applyDate: loan.appliedAt.slice(0, 10),
  funderName: loan.product.funderName,
  loanAmountTotal: calculateOwedCapital(loan),
  pledgePriceTotal: calculateTotalValue(listPledgedReceipts(user, loan)),
  waitPledgePriceTotal: calculateMissingCollateralValue(user, loan),
  // The current value of the pledged grain, as a percentage of the required collateral.
  warningLine: Math.round(
    (100 * calculateTotalValue(listPledgedReceipts(user, loan))) /
      add(calculateTotalValue(listPledgedReceipts(user, loan)), calculateMissingCollateralValue(user, loan)),
  ),
  pledgeRate: loan.product.pledgeRate,
  bankOfDeposit: loan.product.bankOfDeposit,
  bankOfDepositNum: loan.product.bankOfDepositNum,
})

/**
 * The keys are the values of a contract's `bizStatus`. A new status needs a text here, or
 * `toContractRow` has no description for it.
 */
const contractStates = { TO_BE_SIGNED: '待签署', SIGNING: '签署中', SIGNATURE_COMPLETED: '已签署', REFUSAL_TO_SIGN: '拒绝签署' }
export const toContractRow = (contract: LoanContract) => ({ ...contract, bizStatusDesc: contractStates[contract.bizStatus] })

/** Loans that are due within this number of days. 0: overdue loans. */
export const listLoansDueWithin = ({ loans }: FinanceRecords, days: number) =>
  loans.filter(
    (loan) =>
      isPaidOut(loan) &&
      !!loan.dueOn &&
      (days ? loan.dueOn >= getDateFromToday() && loan.dueOn <= getDateFromToday(days) : loan.dueOn < getDateFromToday()),
  )

/**
 * `map` also passes the index and the array to the function. Wrap the call if
 * `calculateRemainingDebt` ever gets a second parameter. The same holds for the owed capital
 * below.
 */
export const calculateTotalDebt = (loans: FinanceLoan[]) => add(0, ...loans.map(calculateRemainingDebt))
export const calculateTotalOwedCapital = (loans: FinanceLoan[]) => add(0, ...loans.map(calculateOwedCapital))
/**
 * Only lines in force count. A line that is `TOBE_SIGNED` already shows its limit in
 * `toCreditApplication`, but adds nothing to this total.
 */
export const calculateTotalAvailableCredit = (records: FinanceRecords) =>
  add(
    0,
    ...records.creditLines
      .filter(({ status }) => status === 'EFFECTIVE')
      .map((creditLine) => calculateAvailableCredit(records, creditLine)),
  )
