// Planting loans of the finance platform: products, application, contracts, repayment.
import { financeOptions } from './common/financeToken'
import { createClient } from './common/createClient'
import { path, type Reply } from './common/request'

const { read, get, post } = createClient(
  {
    // prettier-ignore
    numbers: [
      'creditAmount', 'loanPeriod', 'minInterestRate', 'maxInterestRate', 'planArea', 'replyCapital',
      'replyInterestRate', 'remainTotal', 'applyAmount', 'replyInterest', 'remainAmount', 'remainInterest',
      'repayTotal', 'repayAmount', 'repayInterest', 'dueDay', 'overdueDay', 'capital', 'interestRate', 'loanLife',
      'pastDueRate', 'soonExpireDay', 'repaymentTotal', 'repaymentCapital', 'repaymentInterest', 'repaymentRemain',
      'overdueNum', 'overdueAmount', 'soonExpireNum', 'soonExpireAmount', 'planRepayTotal', 'planRepayAmount',
      'planRepayInterest',
    ],
    lists: ['bizContractList', 'finRepaymentRegisterList', 'finLoanAuditList'],
  },
  financeOptions,
)

/** 0 unsorted, 1 ascending, 2 descending. */
export type SortState = 0 | 1 | 2

export interface PlantingProduct {
  productId: string
  loanId: string
  creditId: string
  productName: string
  /** "1" not applied yet, "4" borrowed, otherwise an application is under way. */
  buttonType: string
  buttonName: string
  entName: string
  creditAmount: number
  /** Months. */
  loanPeriod: number
  minInterestRate: number
  maxInterestRate: number
  guaranteeType: string
  planArea: number
  replyCapital: number
  replyInterestRate: number
  expireDate: string
  remainTotal: number
  dataStatus: string
  agreementUrl: string
  /** "false": signing and repayment go through the funder's own channels. */
  entFlag: string
}

export interface CreditForm {
  customerId: string
  productId: string
  creditLimit: string | number
  planArea: string | number
  loanPurpose: string | number
  /** Number and bank of the card that is paid to. */
  accountPayee: string
  accountName: string
}

export interface CreditStatus {
  dataStatus: string
  /** The credit's id. */
  dataId: string
}

export interface PlantingApplication {
  productId: string
  loanId: string
  creditId: string
  productName: string
  auditStatus: string
  auditName: string
  dataStatus: string
  guaranteeType: string
  entFlag: string
  entName: string
  applyDate: string
  applyAmount: number
  replyCapital: number
  replyInterestRate: number
  replyInterest: number
  loanDate: string
  remainTotal: number
  remainAmount: number
  remainInterest: number
  repayTotal: number
  repayAmount: number
  repayInterest: number
  /** Days until the loan falls due; null when that is far away. */
  dueDay: number | null
  overdueDay: number
}

export interface LoanContract {
  contractTypeDesc: string
  contractName: string
  bizStatusDesc: string
  /** Where the file is. */
  contractFullPath: string
}

export interface PlantingLoan {
  productName: string
  creditApplyDate: string
  capital: number
  replyCapital: number
  interestRate: number
  replyInterestRate: number
  /** Months. */
  loanLife: number
  replyInterest: number
  pastDueRate: number
  repaymentTypeDesc: string
  funderName: string
  loanPurpose: string | number
  lastModifiedTime: string
  loanDate: string
  accountPayee: string
  expireDate: string
  soonExpireDay: number | null
  overdueDay: number
  bizContractList: LoanContract[]
  finRepaymentRegisterList: {
    repaymentDate: string
    repaymentTotal: number
    repaymentCapital: number
    repaymentInterest: number
    repaymentRemain: number
  }[]
  finLoanAuditList: { auditIdea: string }[]
}

export interface PlantingSummary {
  overdueNum: number
  overdueAmount: number
  soonExpireNum: number
  soonExpireAmount: number
}

export interface RepaymentAccount {
  loanId: string
  entName: string
  bankOfDeposit: string
  bankOfDepositNum: string
}

export interface RepaymentEstimate {
  loanId: string
  planRepayDate: string
  planRepayTotal: number
  planRepayAmount: number
  planRepayInterest: number
}

// ---- products and choices ----

export const getPlantingLoan = (query: {
  customerId: string
  /** true on the portal, false in the full list. */
  indexShow: boolean
  sortByPrice: SortState
  sortByTerm: SortState
  sortByRate: SortState
}) => read<PlantingProduct[]>('api/plantLoan/index', query)

export const getDictionariesList = (type: string) => get<{ value: string; label: string }[]>(path`api/dictionaries/${type}/list`)

/** `data` maps each code to its nodes, in order, with their captions. */
export const getProcessNode = (codes: string[]) => get<Record<string, Record<string, string>>>(path`api/finCredit/getProcessNode/${codes}`)

export const getLoanUsage = () => get<{ id: string | number; text: string }[]>('api/plantLoan/getLoanPurpose')

// ---- application ----

export const creditApply = (form: CreditForm, userId: string) => post<CreditStatus>(path`api/plantLoan/creditApply/${userId}`, form)

/** Has an application checked once more, which may take it further or refuse it. */
export const checkRisk = (userId: string, creditId: string) =>
  get<CreditStatus>(path`api/plantLoan/checkRisk/${userId}/${creditId}`, {}, { isWrite: true })

export const applyHistory = (customerId: string) => get<PlantingApplication[]>(path`api/plantLoan/applyHistory/${customerId}`)

export const getCreditDetail = (creditId: string) => get<PlantingLoan>(path`api/plantLoan/credit/${creditId}`)

/** 2 while the guarantee's signature is awaited, 3 while its payment is, 1 otherwise. */
export const giveUp = (loanId: string, giveUpType: 1 | 2 | 3) =>
  get<unknown>(path`api/plantLoan/giveUp/${loanId}/${giveUpType}`, {}, { isWrite: true })

// ---- loans ----

export const getPlantLoan = (loanId: string) => get<PlantingLoan>(path`api/plantLoan/${loanId}`)

export const myPlantLoanDetail = (customerId: string) => get<PlantingSummary>(path`api/plantLoan/myPlantLoanDetail/${customerId}`)

export const getTotalRemainAmount = (customerId: string) => get<number>(path`api/plantLoan/getTotalRemainAmount/${customerId}`)

/** Tells the account to repay to; it repays nothing. */
export const plantLoanRepay = (loanId: string) => get<RepaymentAccount>(path`api/plantLoan/repay/${loanId}`)

export const replyCalculate = (loanId: string) => get<RepaymentEstimate>(path`api/plantLoan/replyCalculate/${loanId}`)

// ---- contracts ----

export const getContractByStatus = (loan: { id: string }) => read<LoanContract[] | null>('finance/finLoan/getContractByStatus', loan)

/** Makes the loan's contracts, ready to be signed. */
export const plantContractSign = (loan: { id: string }) => post('finance/finLoan/plantContractSign', loan)

/** `data` is the signing address. Only `successful` tells whether it worked, not the code. */
export const getLoanContractSignUrl = (loan: { id: string }): Promise<Reply<string> & { successful?: boolean }> =>
  post<string>('finance/finLoan/getContractSignUrl', loan)
