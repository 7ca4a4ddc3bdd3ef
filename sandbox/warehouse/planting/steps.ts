// The steps of a planting loan: review, signature, guarantee for some products, payout and repayment. The lender's steps run after
// some seconds.
import type { CreditForm } from '@/api/plantingLoan'
import { mul } from '@/utils/decimal'
import { getAccount } from '../../account'
import { getDateFromToday, schedule, createId, sendSms } from '../../core'
import type { User } from '../../core'
import { createSigningAddress } from '../../esign'
import { findStoredDocument } from '../../pages/documents'
import { isPaidOut, calculateRemainingDebt } from '../finance/records'
import type { FinanceLoan, LoanContract } from '../finance/records'
import { writeLoanTerms, createContract, rejectUnsignedContracts, signContracts, formatYuan } from '../finance/contracts'
import { setStatus, createLoan, payOut, repay, STEP_SECONDS } from '../finance/steps'
import { findOffer } from './products'
import type { PlantingOffer } from './products'

export interface PlantingLoan extends FinanceLoan {
  product: PlantingOffer
  /** Id of the application. Responses contain the loan's own `id` only after the loan was granted. */
  creditId: string
  isGranted: boolean
  /** Area to be planted, in mu (亩). */
  planArea: number
  /** The guarantor has sent the farmer the URL of the payment page for the fee. */
  isFeeRequested?: boolean
}

export const endedStatuses = ['REFUSED', 'GIVEUP', 'CLOSEOFF']

export function createPlantingLoan(product: PlantingOffer, capital: number, fields: Partial<PlantingLoan> = {}): PlantingLoan {
  return { ...createLoan(product, capital), product, creditId: createId(), isGranted: false, planArea: 60, purpose: '2', ...fields }
}

/** The largest loan in yuan for each mu of land (亩). */
const YUAN_PER_MU = 3000
/** Area in mu above which the lender inspects the land first. */
const INSPECTION_AREA = 500

/** Returns the new loan, or the reason for refusing the application. */
export function applyForPlantingLoan(user: User, loans: PlantingLoan[], form: CreditForm): PlantingLoan | string {
  const product = findOffer(form.productId)
  const [capital, planArea] = [Number(form.creditLimit), Number(form.planArea)]
  if (!product) return '没有找到该产品'
  if (!(capital > 0) || !(planArea > 0) || !form.accountPayee) return '申请信息不完整'
  if (capital > product.maxLoanAmount) return '申请金额超过该产品的最高额度'
  if (loans.some((existing) => existing.product === product && !endedStatuses.includes(existing.status)))
    return '您在该产品下已有借款，请在申请记录中查看'
  const loan = createPlantingLoan(product, capital, { planArea, purpose: String(form.loanPurpose), form: { ...form } })
  loans.unshift(loan)
  if (capital > mul(planArea, YUAN_PER_MU)) setStatus(loan, 'REFUSED', `申请金额超过计划种植面积可以借的金额（每亩${YUAN_PER_MU}元）`)
  else if (planArea > INSPECTION_AREA) {
    setStatus(loan, 'SUPPLEMENT')
    scheduleStep(user, loan, 'SUPPLEMENT', () => scheduleReview(user, loan))
  } else scheduleReview(user, loan)
  return loan
}

/** Runs the next step after some seconds, unless the status has changed, such as by a cancellation. */
const scheduleStep = (user: User, loan: PlantingLoan, status: string, run: () => void, seconds = STEP_SECONDS) =>
  schedule(user, seconds, () => loan.status === status && run())

function scheduleReview(user: User, loan: PlantingLoan): void {
  setStatus(loan, 'FIRSTAUDITING')
  scheduleStep(user, loan, 'FIRSTAUDITING', () => {
    setStatus(loan, 'SECONDAUDITING')
    scheduleStep(user, loan, 'SECONDAUDITING', () => grantLoan(user, loan))
  })
}

function grantLoan(user: User, loan: PlantingLoan): void {
  Object.assign(loan, { isGranted: true, replyCapital: loan.capital })
  setStatus(loan, 'LOANSIGN')
  if (!loan.product.isHandledByLender) return
  // This lender collects the signature itself.
  sendSms(user.phone, `【${loan.product.funderName}】您有一份借款合同待签署，请点击网址签署。`)
  scheduleStep(
    user,
    loan,
    'LOANSIGN',
    () => {
      addContract(user, loan, '借款合同', 'SIGNATURE_COMPLETED')
      schedulePayout(user, loan)
    },
    STEP_SECONDS * 4,
  )
}

const contractTermWriters: Record<'借款合同' | '担保合同', (loan: PlantingLoan) => string[]> = {
  借款合同: (loan) => writeLoanTerms(loan, '用于本季种植'),
  担保合同: (loan) => [
    `一、担保公司为乙方向甲方的借款${formatYuan(loan.replyCapital)}提供连带责任保证。`,
    `二、乙方一次性支付担保费用${formatYuan(10_000)}，付清后甲方放款。`,
  ],
}

export function addContract(
  user: User,
  loan: PlantingLoan,
  kind: keyof typeof contractTermWriters,
  bizStatus: LoanContract['bizStatus'],
): void {
  loan.contracts.push(createContract(loan, kind, getAccount(user).identityCard.name, contractTermWriters[kind](loan), bizStatus))
}

export const listUnsignedContracts = ({ contracts }: FinanceLoan) => contracts.filter(({ bizStatus }) => bizStatus === 'TO_BE_SIGNED')

export function createNextContract(user: User, loan: PlantingLoan): string | undefined {
  const kind = ({ LOANSIGN: '借款合同', GUARANTEESIGN: '担保合同' } as const)[loan.status]
  if (!kind) return '该借款现在没有需要签署的合同'
  if (!listUnsignedContracts(loan).length) addContract(user, loan, kind, 'TO_BE_SIGNED')
  return undefined
}

/** Returns the signing address. Also sends it by text message, and simulates the signature if the farmer doesn't sign in the app. */
export function startSigning(user: User, loan: PlantingLoan): string | undefined {
  const [contract] = listUnsignedContracts(loan)
  if (!contract) return undefined
  const { status } = loan
  const completeSignature = () => {
    if (loan.status !== status) return '该借款的状态已变化，请返回刷新'
    signContracts(loan)
    if (status === 'LOANSIGN' && loan.product.guaranteeType === 'PROMISE') setStatus(loan, 'GUARANTEESIGN')
    else if (status === 'GUARANTEESIGN') requestGuaranteeFee(user, loan)
    else schedulePayout(user, loan)
    return undefined
  }
  const address = createSigningAddress(user, contract.contractTypeDesc, completeSignature, findStoredDocument(contract.id))
  sendSms(user.phone, `【e签宝】您有一份${contract.contractTypeDesc}待签署，请点击网址签署。`)
  schedule(user, STEP_SECONDS * 2, completeSignature)
  return address
}

/** Asks the farmer by text message to pay the guarantee fee, and simulates the payment. */
export function requestGuaranteeFee(user: User, loan: PlantingLoan): void {
  setStatus(loan, 'GUARANTEEPAY')
  loan.isFeeRequested = true
  sendSms(user.phone, '【担保公司】您的借款担保已签署，请点击网址支付担保费用。')
  scheduleStep(user, loan, 'GUARANTEEPAY', () => schedulePayout(user, loan), STEP_SECONDS * 4)
}

function schedulePayout(user: User, loan: PlantingLoan): void {
  setStatus(loan, 'DISTRIBUTION')
  scheduleStep(user, loan, 'DISTRIBUTION', () => payOut(loan, getDateFromToday()))
}

/** Simulates a farmer who repays the loan at the bank: first half, then the rest. */
export function scheduleRepayment(user: User, loan: PlantingLoan): void {
  if (!isPaidOut(loan) || loan.hasScheduledRepayments) return
  loan.hasScheduledRepayments = true
  schedule(user, 90, () => {
    repay(user, loan, Math.round(loan.capital / 2))
    schedule(user, 90, () => repay(user, loan, calculateRemainingDebt(loan)))
  })
}

/** Continues the steps of a sample loan after 10 minutes. */
export function resumeProgress(user: User, loan: PlantingLoan): void {
  const steps: Record<string, (() => void) | undefined> = {
    SUPPLEMENT: () => scheduleReview(user, loan),
    SECONDAUDITING: () => grantLoan(user, loan),
    DISTRIBUTION: () => payOut(loan, getDateFromToday()),
  }
  const step = steps[loan.status]
  if (step) scheduleStep(user, loan, loan.status, step, 600)
}

const statusByType = { 1: 'LOANSIGN', 2: 'GUARANTEESIGN', 3: 'GUARANTEEPAY' } as Record<string, string | undefined>

export function cancelApplication(loan: PlantingLoan, type: string): string | undefined {
  if (statusByType[type] !== loan.status) return '该申请的状态已变化，请在申请记录中查看'
  rejectUnsignedContracts(loan)
  setStatus(loan, 'GIVEUP')
  return undefined
}
