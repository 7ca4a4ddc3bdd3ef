// Planting loans, which farmers repay from their next harvest: products, application, contracts, repayment.
import { financeOptions } from './common/financeToken'
import { createClient } from './common/createClient'
import { path, type Reply } from './common/request'
import { isSuccess } from '@/utils/isOk'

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
  /** State of the loan. "1": not applied for; "4": paid out; any other: application in progress. */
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
  /** "false": the user signs and repays with the funder, outside this app. */
  entFlag: string
}

export interface CreditForm {
  customerId: string
  productId: string
  creditLimit: string | number
  planArea: string | number
  loanPurpose: string | number
  /** Number of the bank card that receives the loan; `accountName` is its bank. */
  accountPayee: string
  accountName: string
}

export interface ApplicationState {
  dataStatus: string
  /** Id of the application, called `creditId` in other requests. */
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
  /** Days until the loan is due; null if the due date is far away. */
  dueDay: number | null
  overdueDay: number
}

export interface LoanContract {
  contractTypeDesc: string
  contractName: string
  bizStatusDesc: string
  /** URL of the contract's file. */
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

// ---- products, and options for the form fields ----

export const getPlantingLoan = (query: {
  customerId: string
  /** true: only the products for the start page of planting loans; false: all products. */
  indexShow: boolean
  sortByPrice: SortState
  sortByTerm: SortState
  sortByRate: SortState
}) => read<PlantingProduct[]>('api/plantLoan/index', query)

export const getDictionariesList = (type: string) => get<{ value: string; label: string }[]>(path`api/dictionaries/${type}/list`)

/** Returns the steps of each application process: `data[processCode][stepCode]` is the caption of a step. */
export const getProcessNode = (codes: string[]) => get<Record<string, Record<string, string>>>(path`api/finCredit/getProcessNode/${codes}`)

export const getLoanUsage = () => get<{ id: string | number; text: string }[]>('api/plantLoan/getLoanPurpose')

// ---- application ----

export const creditApply = (form: CreditForm, userId: string) => post<ApplicationState>(path`api/plantLoan/creditApply/${userId}`, form)

/** Repeats the risk check of an application, which then advances or is refused. */
export const checkRisk = (userId: string, creditId: string) =>
  get<ApplicationState>(path`api/plantLoan/checkRisk/${userId}/${creditId}`, {}, { isWrite: true })

export const applyHistory = (customerId: string) => get<PlantingApplication[]>(path`api/plantLoan/applyHistory/${customerId}`)

export const getCreditDetail = (creditId: string) => get<PlantingLoan>(path`api/plantLoan/credit/${creditId}`)

/** Withdraws a loan application. `giveUpType`: 2 if the guarantee isn't signed yet, 3 if its fee isn't paid yet, otherwise 1. */
export const giveUp = (loanId: string, giveUpType: 1 | 2 | 3) =>
  get<unknown>(path`api/plantLoan/giveUp/${loanId}/${giveUpType}`, {}, { isWrite: true })

// ---- loans ----

export const getPlantLoan = (loanId: string) => get<PlantingLoan>(path`api/plantLoan/${loanId}`)

export const myPlantLoanDetail = (customerId: string) => get<PlantingSummary>(path`api/plantLoan/myPlantLoanDetail/${customerId}`)

export const getTotalRemainAmount = (customerId: string) => get<number>(path`api/plantLoan/getTotalRemainAmount/${customerId}`)

/** Returns the account to which the loan is repaid. Despite the name, nothing is paid. */
export const plantLoanRepay = (loanId: string) => get<RepaymentAccount>(path`api/plantLoan/repay/${loanId}`)

/** Returns how much the borrower has to repay, and by when. */
export const replyCalculate = (loanId: string) => get<RepaymentEstimate>(path`api/plantLoan/replyCalculate/${loanId}`)

// ---- contracts ----

export const getContractByStatus = (loan: { id: string }) => read<LoanContract[] | null>('finance/finLoan/getContractByStatus', loan)

/** Creates the loan's contracts for signing. */
export const plantContractSign = (loan: { id: string }) => post('finance/finLoan/plantContractSign', loan)

/** Returns the URL where the user signs the loan's contracts. `successful`, not `code`, says whether the request succeeded. */
export async function getLoanContractSignUrl(loan: { id: string }): Promise<Reply<string>> {
  const reply: Reply<string> & { successful?: boolean } = await post<string>('finance/finLoan/getContractSignUrl', loan)
  return isSuccess({ ...reply, success: reply.successful ?? false }) ? reply : { ...reply, success: false, data: null }
}
