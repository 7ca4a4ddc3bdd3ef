// The finance platform: registration, products, credit lines, loans, pledged receipts, repayments, banks.
import { financeOptions } from './common/financeToken'
import { createClient } from './common/createClient'
import request, { path } from './common/request'
import { isOk } from '@/utils/isOk'
import type { LoanContract } from './plantingLoan'

const { read, del, get, post, put } = createClient(
  {
    // prettier-ignore
    numbers: [
      'entFlag', 'creditType', 'hasCredit', 'creditPeriod', 'creditLimit', 'creditAmount', 'creditUnused',
      'passCreditLimit', 'canLoanAmount', 'loanAmount', 'minLoanAmount', 'maxLoanAmount', 'waitRefundAmount',
      'applyLoanAmount', 'loanLife', 'loanPeriod', 'minLoanRate', 'maxLoanRate', 'minInterestRate', 'maxInterestRate',
      'pastDueRateMin', 'pastDueRate', 'productRate', 'pledgeRate', 'repaymentDay', 'isSupple', 'isOnlineProduct',
      'entrustedPaymentAmount', 'entrustedPaymentAmountPerson', 'total', 'interestRate', 'amount', 'referencePrice',
      'assessPrice', 'pledgeAmount', 'appraisalPrice', 'actualReferenceValue', 'actualEstimateValue',
      'expectedLoanAmount', 'totalGroundArea', 'totalGroundYield', 'grainReturn', 'loanAmountTotal', 'pledgePriceTotal',
      'waitPledgePriceTotal', 'warningLine', 'replyInterestRateFloat', 'pledgeTotalMount', 'pledgeTotalAmount',
      'repaymentTotal', 'repaymentCapital', 'repaymentRemain', 'capital', 'replyCapital', 'replyInterestRate',
      'replyInterest', 'interest', 'remainNeedPay', 'repaymentInterest', 'repaymentTotalAmount', 'repaymentCount',
      'applyAmount', 'replyAmount', 'auditingNum', 'effectiveNum', 'successNum', 'closeoffNum', 'rejectNum',
      'contractCount', 'overdueCapital', 'expiredNum', 'expiredTotal', 'tenDayNum', 'tenDayExpiredTotal', 'pledgePrice',
      'pledged', 'noPledge', 'shipmentQuantity', 'selectedContractValue', 'subscribePrice', 'ableAmount',
      'expectedLoanAmountAll',
    ],
    flags: ['customerTypeCheck', 'completeDataCheck', 'isPortfolioLoans'],
    // prettier-ignore
    lists: [
      'records', 'warehouseReceiptList', 'fileList', 'pledgeProofList', 'pledgeMaterialList', 'orderList',
      'attachmentList', 'pledgeList', 'finLoanAuditList', 'finLoanRegisterList', 'finRepaymentRegisterList',
      'finShippingContractPledgeOptionList', 'ableKestrova', 'disableKestrova',
    ],
  },
  financeOptions,
)

export { getCompanyInfo } from './order'

export interface FinancePage<Row> {
  records: Row[]
  total: number
}

/** `current` is the number of the page, starting at 1. */
interface PageQuery {
  current: number
  size: number
}

// ---- customer ----

export interface FinanceCustomer {
  id: string
  customerName: string
  customerPhone: string
  /** Identity-card number or social credit code. */
  customerNumber: string
  customerType: string
  foodBankLoanGrade?: string
  selvaneMallGrade?: string
  orderFarmingGrade?: string
  plantationLoanGrade?: string
  compreGrade?: string
}

/**
 * Returns the user's record on the finance platform, or null if the user hasn't registered there. For an enterprise, `userId` is
 * the company id followed by "&token=" and the session token, so it must not be encoded. The request is part of the log-in to the
 * platform, so it must not fetch a finance token first.
 */
export const getFinanceIsOpened = (userId: string) =>
  get<FinanceCustomer | null>(`api/user/isOpend?userId=${userId}`, {}, { fetchToken: undefined })

export const openFinance = (body: {
  finCustomer: {
    userId: string
    customerName: string
    customerType: 'NATURAL_PERSON'
    customerPhone: string
    customerNumber: string
  }
}) => post('api/user/open', body)

// ---- files ----

export interface UploadedFile {
  /** Path of the file on the finance platform. */
  targetName: string
  originName: string
  fullUrl: string
}

/** Uploads a file, given by its local URL. */
export const uploadFinanceFile = (file: string, name = 'picture.jpg') =>
  request.uploadFile<UploadedFile>('api/file/upload', file, { type: 'finance', fileName: name })

// ---- products ----

/** A loan product, with the customer's credit line for it. Rates in percent, amounts in yuan, durations in months. */
export interface FinanceProduct {
  /** Id of the credit line; missing if the customer has none. */
  id?: string
  productId: string
  productName: string
  /** "PLANTING_LOAN", "DYNAMIC_PLEDGE", "WAREHOSEE_RECEIP", "AGENCY_PROCUREMENT" or "GRAINA_TRANSPORT". */
  productType: string
  productNo?: string
  productVersion?: string
  bankProductType?: string
  funderId: string
  funderName: string
  entLogoUrl?: string
  /** Where to find the amount that the customer can borrow. 0: in `creditUnused`; any other: in `canLoanAmount`. */
  entFlag?: number
  /** 1: the customer needs an approved credit line before applying for the loan. */
  creditType: number
  hasCredit?: number
  creditId?: string
  creditStatus?: string
  creditPeriod?: number
  creditEndDate?: string
  creditLimit?: number
  creditAmount?: number
  creditUnused?: number
  passCreditLimit?: number
  canLoanAmount?: number
  loanAmount?: number
  minLoanAmount?: number
  maxLoanAmount?: number
  waitRefundAmount?: number
  applyLoanAmount?: number
  loanLife?: number
  loanPeriod?: number
  minLoanRate?: number
  maxLoanRate?: number
  minInterestRate?: number
  maxInterestRate?: number
  pastDueRateMin?: number
  pastDueRate?: number
  productRate?: number
  pledgeRate?: number
  repaymentType?: string
  repaymentTypeDesc?: string
  repaymentDay?: number
  guaranteeType?: string
  guaranteeTypeDesc?: string
  /** Contains "ADMITTENCE" if the lender checks the customer before the application. */
  firstApproveStep?: string
  isSupple?: number
  customerTypeCheck?: boolean
  completeDataCheck?: boolean
  psbcFlag?: string
  isPortfolioLoans?: boolean
  isOnlineProduct?: number
  isAssociationKestrova?: boolean | number
  entrustedPaymentAmount?: number
  entrustedPaymentAmountPerson?: number
  agreementSn?: string
  agreementUrl?: string
}

/** Returns the products for which the customer has a credit line. */
export const getFinanceHome = (customerId: string) =>
  get<FinancePage<FinanceProduct>>('api/finance/hasCredit/page', { customerId, current: 1, size: 1000 })

/** Returns loan products. An empty `productType` selects all. */
export const getProductions = (query: PageQuery & { productType: string; customerId: string }) =>
  get<FinancePage<FinanceProduct>>('api/finance/canCredit/page', query)

/** Returns all products, also for guests. The product name is in `name`. */
export const getProductNoLogin = (query: object = {}) =>
  get<FinancePage<FinanceProduct & { name: string }>>('api/finance/allProductInfo/page', query)

export const financeIntro = () =>
  get<{ loanType: string; loanAmount: number; interestRate: number; property: string; content: string }[] | null>('api/portal')

/** Returns the interest rate for each customer grade. `gradeType` is "COMPREHENSIVE" for the overall grade. */
export const getRate = (productId: string) =>
  get<{ gradeType: string; grade: string; minInterestRate: number }[]>(path`api/finance/product/rate/${productId}`)

/** Returns the URLs of pictures that explain how to apply for a credit line and for a loan. */
export const getProductPicUrl = (productId: string) =>
  put<{ creditUrl?: string; loanUrl?: string; loanPictureUrl?: string } | null>(
    path`finance/product/getUrl/${productId}`,
    {},
    { isWrite: false },
  )

// ---- texts and settings ----

export const getAgreement = () => get('api/user/getAgreement')
export const getQuestion = () => get('api/user/getFaq')

/** Returns the agreement's text, or an empty text. The endpoint sends the bare text instead of a JSON object. */
export const getAgreementCredit = async (file: string): Promise<string> => {
  const reply: unknown = await get(path`api/file/downloadText?path=${file}`)
  return typeof reply === 'string' ? reply : ''
}

/** Returns how many yuan a farmer can borrow per mu (1/15 ha). */
export const PerMu = () => get<string | number>('api/dictionaries/system/CREDIT_PERMU')
export const getGuaranteeReq = () => get<{ label: string; value: string }[]>('api/dictionaries/LOAN_GUARANTEE_TYPE/list')

// ---- credit lines ----

/** Checks whether the customer may apply to this lender. `data` 1: yes; otherwise `message` gives the reason. */
export const getCreditAccess = (query: {
  month: 12
  cusName: string
  customerPhone: string
  certificateType: '10'
  certificateCode: string
  funderId: string
}) => post<number>('api/finCredit/getCreditAccess', query)

/** A file that is attached to the application for a credit line or a loan. */
export interface FinanceFile {
  filePath: string
  fileName: string
  type?: string | null
  refId?: string | null
}

/** A warehouse receipt (仓单) that can secure a credit line or a loan. `appraisalPrice` and `actualEstimateValue` are in yuan. */
export interface CollateralReceipt {
  id: string
  sn?: string
  agreementSn?: string
  hoardingSpaceName?: string
  warehouseName?: string
  companyName?: string
  secondPartyContactTrustee?: string
  grainVarietyName?: string
  specificationName?: string
  amount?: number
  amountUnit?: string
  appraisalPrice?: number
  actualReferenceValue?: number
  actualEstimateValue?: number
  expectedLoanAmount?: number
  pledgeRate?: number
  warehouseReceiptStatus?: string
  billingDate?: string
  /** The next fields describe a planting order, which can secure the loan instead of a receipt. */
  orderNo?: string
  totalGroundArea?: number
  totalGroundYield?: number
  grainReturn?: number
}

/** An order for grain that is still growing. It can secure a loan. */
export interface PlantingOrder {
  id: string
  orderNo: string
  grainCategoryName?: string
  ownerSignTime?: string
  /** Area in mu (1/15 ha). */
  totalGroundArea?: number
  /** Expected harvest in tonnes. */
  totalGroundYield?: number
  grainReturn?: number
}

export interface CreditApplication {
  customerId: string
  customerName: string
  customerPhone: string
  productType: string
  productId: string
  productName: string
  funderId: string
  funderName: string
  pledgeRate: number | null
  creditLimit?: number
  agreementSn: string
  creditEndTime: string
  /** "1" individual, "2" enterprise. */
  businessLicenseType: '' | '1' | '2'
  fileList: FinanceFile[]
  maxCreditAmount?: number
  pledgeNum?: number
  estimatedVal?: number
  warehouseReceiptList?: { id: string }[]
  totalMu?: number
  orderList?: PlantingOrder[]
}

export const finCreditAPI = (application: CreditApplication) => post('api/finCredit', application)

export const qryCreditStep = (query: { productId: string | null; creditId: string | null; customerId: string | null }) =>
  read<{ creditStatus?: string; funderCode?: string; funderName?: string } | null>('api/finance/credit/qryCreditStep', query)

/** A warehouse receipt that secures a credit line. */
export interface CreditReceipt {
  sn: string
  billingDate?: string
  varietyPropertyName?: string
  varietyName?: string
  amount?: number
  amountUnit?: string
  referencePrice?: number
  assessPrice?: number
  pledgeAmount?: number
}

export const getFinDetail = (creditId: string) =>
  get<{ product?: FinanceProduct; productType?: string; warehouseReceiptList?: CreditReceipt[] } | null>(path`api/finCredit/${creditId}`)

export const getCreditRecentlyAuditRecord = (creditId: string) =>
  get<{ finCreditAuditInfo?: { auditIdea?: string } } | null>(path`api/finCredit/getRecentlyAuditRecord/${creditId}`)

/** Returns the warehouse receipts that can secure a loan of this product. */
export const warehouseList = (
  current: number,
  size: number,
  customerPhone: string,
  productId: string,
  customerType: string,
  customerNumber: string,
  agreementSn?: string,
  productNo?: string,
  firstNo?: string,
) =>
  get<FinancePage<CollateralReceipt>>('api/finCredit/warehouse/list', {
    current,
    size,
    customerPhone,
    productId,
    customerType,
    customerNumber,
    agreementSn,
    productNo,
    firstNo,
  })

/** Pledges more warehouse receipts, which a `CollateralWarning` requires. */
export const addReceipt = (body: { dataType: string; businessId: string; idList: string[] }) => post('api/finCredit/catchUpSn', body)

export const getCreditUnused = (query: { customerId: string }) => get<number>('api/finCredit/getCreditUnused', query)

export interface CreditRecord {
  entLogoUrl?: string
  funderName: string
  productName: string
  productType: string
  creditStatus: string
  createdTime: string
  creditStartTime?: string
  creditEndTime?: string
  passCreditLimit?: number
  creditUnused?: number
  creditUrl?: string
}

/** `creditStatusList`: statuses joined by ", ". `createdStartTime`: the selected year; `createdEndTime`: the next year. */
export const getCreditRecord = (
  query: PageQuery & { customerId: string; creditStatusList: string; createdStartTime?: string; createdEndTime?: string },
) => get<FinancePage<CreditRecord>>('api/finCredit/getCreditRecord', query)

/** Warning that the pledged grain is no longer worth enough to secure the loan. */
export interface CollateralWarning {
  dataType: string
  businessId: string
  businessNo: string
  productId: string
  productName: string
  applyDate: string
  funderName: string
  loanAmountTotal: number
  pledgePriceTotal: number
  waitPledgePriceTotal: number
  /** Current value of the pledged grain, in percent of the required value. */
  warningLine: number
  pledgeRate?: number
  bankOfDeposit?: string
  bankOfDepositNum?: string
}

/** The first page is 0 here, but 1 in the other endpoints. */
export const getStockWarning = (customerId: string) =>
  get<FinancePage<CollateralWarning>>('api/finCredit/stockWarning', { customerId, current: 0, size: 1000 })

export const selectWarehouseKestrova = (query: { productId: string }) =>
  read<{ firstNo: string }[] | null>('api/finCredit/selectWarehouseKestrova', query)

// ---- loans ----

/** A shipping contract that secures a loan. The loan application contains these fields too. */
export type PledgedContract = {
  [Key in 'contractId' | 'contractNo' | 'pledgeId' | 'pledgeConfirmNo' | 'pledgeLevel' | 'title' | 'varietyName' | 'contractSignDate']:
    string | null
} & { [Key in 'selectedContractValue' | 'shipmentQuantity' | 'pledgeTotalAmount']: number | null }

/** The fields down to `subscribeNo` are for all products. The later ones depend on the product type. */
export interface LoanApplication {
  /** Id of the loan. Sent only if the user corrects an application that the lender returned. */
  id?: string
  creditId: string | null
  creditUnused?: number
  customerId: string
  customerName: string
  customerPhone: string
  productId: string
  productName: string
  productType: string
  productVersion?: string
  funderId: string
  funderName: string
  /** Maximum amount that can be borrowed, if known. */
  maxCreditAmount?: number
  capital: string | number
  interest: string | number
  interestRate: number
  /** Months. */
  loanLife?: number
  /** The account that receives the loan: card number, holder, bank. */
  accountPayee: string
  accountName: string
  accountBank: string
  /** true: the loan is paid to a trustee instead of the borrower. The next fields describe the trustee's account. */
  accountabilityFlag: boolean
  trusteeAccount: string
  trusteeName: string
  fdcrPymtIdentNo: string
  trusteePayType: TrusteeType
  trusteeType: TrusteeType
  entrustedPaymentType: TrusteeType
  depositBank: string
  bankLiaisonNumber: string
  /** The lender's branch that handles the loan. */
  mainNo?: string
  mainName?: string
  remark: string
  fileList: FinanceFile[]
  pledgeProofList: FinanceFile[]
  pledgeMaterialList: FinanceFile[]
  isSigned: 'Y'
  pledgeRate?: number
  agreementSn: string
  /** Total tonnes of the pledged grain. */
  allAmount: number
  /** Number of the price protection of the pledged grain. */
  firstNo?: string
  subscribeNo?: string

  warehouseReceiptList?: { id: string; warehouseReceiptStatus?: string }[] | PledgedContract[]
  pledgeNum?: number
  estimatedVal?: number
  /** The next fields are only for planting loans. */
  guaranteeModel?: string
  totalMu?: number
  orderList?: PlantingOrder[] | null
  /** The next fields are only for loans on grain in transit. */
  consignorId?: string
  productNo?: string | null
  pledgeLevel?: string | null
  contractId?: string | null
  pledgeContractNo?: string | null
  bizContractList?: null
  finLoanRegisterList?: null
}

/** Owner of the trustee's account: a person or an enterprise. */
export type TrusteeType = 'PERSONAL' | 'ENTERPRISE'

export const finLoan = (application: LoanApplication) => post('api/finLoan', application)
/** Submits an application for a loan on grain in transit ("GRAINA_TRANSPORT"). */
export const finLoanSavePellin = (application: LoanApplication) => post('api/finLoan/savePellin', application)
export const loanUpdata = (loanId: string, application: LoanApplication) => put(path`api/finLoan/${loanId}`, application)

/** Returns a text about the lender's fee for storing the pledged grain. `message` is this text, or an object that contains it. */
export const getPledgeFeeText = async (productId: string): Promise<string> => {
  const reply = await get(path`api/finance/pledgeFeeText/${productId}`)
  if (!isOk(reply)) return ''
  const message: unknown = reply.message
  if (typeof message === 'string') return message
  const { pledgeFeeText, content } = Object(message) as { pledgeFeeText?: string; content?: string }
  return pledgeFeeText ?? content ?? ''
}

/** Amounts in yuan, rates in percent. */
export interface Loan {
  id: string
  productId: string
  productName: string
  productType?: string
  loanStatus: string
  loanNo: string
  createdTime?: string
  applyLoanDate?: string
  funderId?: string
  funderName: string
  entLogoUrl?: string
  entShortName?: string
  /** Requested amount; `replyCapital` is the approved amount. */
  capital: number
  replyCapital?: number
  replyLoanDate?: string
  registerLoanDate?: string
  expireDate?: string
  nowDate?: string
  /** 0: the customer applies for and repays this loan outside the app. */
  isOnlineProduct?: number
  replyInterestRate?: number
  replyInterest?: number
  interest?: number
  remainNeedPay?: number
  repaymentInterest?: number
  repaymentTotalAmount?: number
  repaymentCount?: number
  /** Day of the month on which the customer repays. */
  repaymentDay?: number
  bankProductType?: string
  /** "PC": the customer applied on the finance platform's website. */
  clientType?: string
  loanUrl?: string
  repayUrl?: string
}

export interface ShippingContract {
  contractNo?: string
  departurePlace?: string
  departureAddress?: string
  destinationPlace?: string
  destinationAddress?: string
  shipmentMethods?: string
  commodityName?: string
  /** Description of the goods if `commodityName` is missing. */
  specification?: string
  contractStatus?: string
  ocrUrl?: string
  /** Each attachment has its URL in one of these fields. */
  attachmentList?: Partial<Record<'url' | 'fileUrl' | 'fullUrl' | 'filePath' | 'ossUrl' | 'downloadUrl', string>>[]
  pledgeList?: {
    pledgeConfirmNo?: string
    sn?: string
    pledgeTotalMount?: number
    pledgeTotalAmount?: number
    contractStatus?: string
    status?: string
    delFlag?: boolean | number | string
  }[]
}

export interface LoanDetail extends Loan {
  /** The credit line that the loan uses. */
  creditId?: string
  creditUnused?: number
  /** Months. */
  loanLife?: number
  remark?: string
  guaranteeModel?: string
  /** Number of the cooperation agreement to which the pledged receipts belong; `firstNo` is the number of their price protection. */
  agreementSn?: string
  firstNo?: string
  repaymentType?: string
  replyInterestRateFloat?: number
  pledgeRate?: number
  bankOfDeposit?: string
  bankOfDepositNum?: string
  accountPayee?: string
  depositBank?: string
  accountName?: string
  accountBank?: string
  bankLiaisonNumber?: string
  trusteeName?: string
  trusteeAccount?: string
  fdcrPymtIdentNo?: string
  trusteePayType?: TrusteeType
  trusteeType?: TrusteeType
  entrustedPaymentType?: TrusteeType
  entInfo?: { entLogoUrl?: string }
  fileList?: (Partial<FinanceFile> & { fileFullPath?: string })[]
  pledgeProofList?: (Partial<FinanceFile> & { fileFullPath?: string })[]
  pledgeMaterialList?: (Partial<FinanceFile> & { fileFullPath?: string })[]
  warehouseReceiptList?: CollateralReceipt[]
  /** Only for loans on grain in transit. */
  consignorId?: string
  orderList?: PlantingOrder[]
  finShippingContractDTO?: ShippingContract
  finLoanAuditList?: { auditIdea?: string }[]
  finLoanRegisterList?: { loanAmount: number; loanDate: string; accountNo: string }[]
  finRepaymentRegisterList?: {
    repaymentDate: string
    serialNo: string
    repaymentTotal: number
    repaymentCapital: number
    repaymentRemain: number
    repaymentEditStatus?: string
  }[]
}

export const getFinLoanDetail = (loanId: string) => get<LoanDetail | null>(path`api/finLoan/${loanId}`)
export const getLoadDetails = (loanId: string) => get<LoanDetail | null>(path`finance/finLoan/${loanId}`)

export const getLoanRecentlyAuditRecord = (loanId: string) =>
  get<{
    loanAuditOpinion?: string
    finLoanAuditList?: { auditIdea?: string }[]
    finCreditAuditInfo?: { auditIdea?: string }
  } | null>(path`api/finLoan/getRecentlyAuditRecord/${loanId}`)

export const giveUpLoan = (loanId: string) => get(path`api/finLoan/giveUp/${loanId}`, {}, { isWrite: true })

/** An application for a credit line or a loan. */
export interface ApplicationRecord {
  id: string
  busiType: 'CREDIT' | 'LOAN'
  applyStatus: string
  productId: string
  productName: string
  funderName: string
  applyNo: string
  applyAmount?: number
  replyAmount?: number
  createdTime: string
  lastModifiedTime?: string
  applyOpinion?: string
  clientType?: string
  /** "1": refused at the first review. */
  taskNameCode?: string
  bankProductType?: string
  psbcFlag?: string
  isPortfolioLoans?: boolean
}

/** `creditStatusList` and `loanStatusList` have statuses joined by commas. An empty text selects everything. */
export const getApplyRecords = (
  customerId: string,
  current: number,
  size: number,
  applyNo: string,
  creditStatusList: string,
  loanStatusList: string,
  creditId = '',
) =>
  get<FinancePage<ApplicationRecord>>('api/finLoan/applyRecords', {
    customerId,
    current,
    size,
    creditStatusList,
    loanStatusList,
    applyNo,
    creditId,
  })

export const getFinLoanPageByStatus = (customerId: string, current: number, loanStatus: string, loanNo: string) =>
  get<FinancePage<Loan>>('api/finLoan/getFinLoanPageByStatus', { current, size: 10, customerId, loanStatus, loanNo })

export interface LoanCounts {
  auditingNum: number
  effectiveNum: number
  successNum: number
  closeoffNum: number
  rejectNum: number
  contractCount?: number
}

export const myLoan = (customerId: string) => get<LoanCounts>('api/finLoan/myLoan', { customerId })
export { myLoan as getMyloanList }

export const getHomeData = (query: { customerId: string }) =>
  read<{ remainNeedPay?: number; overdueCapital?: number } | null>('api/finLoan/myLoanDetail', query)

/** Returns loans. `type` 1: loans that the lender has paid out; 2: all others. */
export const getLoansForMobile = (query: PageQuery & { customerId: string; year: string; type: number; loanStatus?: string }) =>
  read<FinancePage<Loan>>('api/finLoan/getLoansForMobile', query)

export const loanPermit = (query?: object) => read('api/finLoan/loanPermit', query)

export const getInterest = ({
  productRepayDay,
  ...loan
}: {
  repaymentType: string
  capital: string | number
  periodMonthNum?: number
  productRepayDay?: string | number
  /** Today, "YYYY-MM-DD". */
  applyDate: string
  interestRate: number
}) =>
  get<number>('finance/finLoan/calcInterest', {
    repaymentType: loan.repaymentType,
    capital: loan.capital,
    periodMonthNum: loan.periodMonthNum,
    productRepayDay: Number(productRepayDay) || undefined,
    applyDate: loan.applyDate,
    interestRate: loan.interestRate,
  })

// ---- repayment ----

/** Returns loans that are due within `nearDay` days, or overdue loans if it is 0. */
export const getNearExpiredRecords = (customerId: string, current: number, nearDay: number) =>
  get<FinancePage<Loan>>('api/finRepaymentExpired/nearExpiredRecords', { customerId, nearDay, current, size: 10 })

export const getStatistics = (customerId: string) =>
  get<{ expiredNum: number; expiredTotal: number; tenDayNum: number; tenDayExpiredTotal: number }>('api/finRepaymentExpired/statistics', {
    customerId,
  })

export interface PledgedReceipt {
  id: string
  sn: string
  grainVarietyName?: string
  grainCommName?: string
  storageStart?: string
  amount?: number
  amountUnit?: string
  pledgePrice?: number
  appraisalPrice: number
  /** Percent. */
  pledgeRate: number
  isSecondPledge?: boolean | number
}

export const getWarehouseReceiptList = (loanId: string) =>
  get<PledgedReceipt[] | null>(path`api/finRepaymentRegister/getWarehouseReceiptList/${loanId}`)

export const releaseReceipt = (receiptIds: string[], loanId: string) =>
  get(path`api/finRepaymentRegister/appReleasePledge?fwrIds=${receiptIds}&loanId=${loanId}`, {}, { isWrite: true })

export interface Repayment {
  loanId: string
  repayUrl?: string
  shortName?: string
  productName: string
  repaymentCapital: number
  repaymentDate: string
}

export const getRepaymentList = (query: { customerNumber?: string; year?: string; loanId?: string }) =>
  read<Repayment[] | null>('finance/finRepaymentRegister/getRepaymentList', query)

// ---- collateral ----

export const orderList = (current: number, size: number, mobile: string) =>
  get<FinancePage<PlantingOrder>>('api/order', { mobile, current, size })

/** Returns the customer's contracts, or only those of the application `bizId`. */
export const getContract = (query: { customerId: string; bizId?: string }) =>
  get<(LoanContract & { bizStatus: string })[] | null>('api/contract/', query)

export const ProtocolbyPhone = (phone: string, customerId: string) =>
  get<{ protocolCode: string; delegateEndDate: string }[] | null>('api/finance/getAllCoopProtocolbyPhone', { phone, customerId })

/** Returns the pledged and free tonnes of each grain. `customerNumber` is an identity-card number or a social credit code. */
export const getPledgeCount = (customerNumber: string) =>
  get<{ grainName: string; pledged: number; noPledge: number }[] | null>(path`api/warehouseReceipt/pledgeCount/${customerNumber}`)

export interface ShippingPledge {
  pledgeId: string
  contractId: string
  consignorId?: string
  contractNo?: string
  pledgeConfirmNo: string
  pledgeLevel?: string
  title?: string
  varietyName?: string
  /** Tonnes. */
  shipmentQuantity?: number
  selectedContractValue?: number
  pledgeTotalAmount?: number
  contractSignDate?: string
}

export const getEffectiveShippingContractList = (consignorId?: string | number) =>
  read<{ consignorId?: string; contractNo?: string; finShippingContractPledgeOptionList?: ShippingPledge[] }[] | null>(
    'finance/finShippingContract/effective/list',
    { consignorId: String(consignorId ?? '') },
  )

/** Price protection of stored grain. It can be combined with a loan on the grain. */
export interface GrainProtection {
  firstNo: string
  subscribeNo: string
  subscribePrice: number
  dueDate: string
  /** Tonnes. */
  ableAmount: number
  /** "1" corn, any other yellow soybeans. */
  grainName: string
  /** Why this price protection can't be combined with the loan. */
  message?: string
}

export const getKestrovaInfo = (query: { idCardNum: string; protocol: string; allAmount: number }) =>
  read<{ ableKestrova?: GrainProtection[]; disableKestrova?: GrainProtection[] } | null>(
    'financeApi/finWarehouseReceipt/getKestrovaInfo',
    query,
  )

/** Returns the bank's branches that can handle the loan. */
export const getMainNolnfo = (query: { customerId: string; productId: string }) =>
  read<{ label: string; value: string; description: string }[] | null>('finance/finWarehouseReceipt/getMainNoInfo', query)

export const getBuildWarehouseKestrova = (query: {
  productId: string
  productNo: string
  ids: string[]
  subscribePrice: number
  firstNo: string
}) => read<{ expectedLoanAmountAll?: number } | null>('finance/finWarehouseReceipt/buildWarehouseKestrova', query)

// ---- banks ----

export const getFinanceBankList = () => get<{ id: string; bankName: string }[]>('api/bank')

/** Searches a bank's branches. `bankCode` is the bank's id, `opBankName` a part of the branch's name. */
export const getBankBranch = (current: number, size: number, bankCode: string, opBankName: string) =>
  get<FinancePage<{ opBankName: string; cnapsNo: string }>>('api/bank/branch', { current, size, bankCode, opBankName })

// ---- endpoints that no page uses yet ----

export const getProductLevel = () => get<{ value: string }[]>('api/dictionaries/PRODUCT_SINGLE_LEVEL/list')
export const appOpen = () => get('api/dictionaries/system/APP_OPEN')
export const getApplayStatus = () => get('api/dictionaries/APPLAY_STATUS/list')
export const giveUpCredit = (creditId: string) => del(path`api/finCredit/giveUp/${creditId}`)
export const getEntDetail = (id: string) => get(path`finance/ent/detail/${id}`)
