// How a planting loan moves on: examined, signed, for some also guaranteed, paid out, repaid. What the lender's people do
// happens by itself.
import type { CreditForm } from '@/api/plantingLoan'
import { mul } from '@/utils/decimal'
import { accountOf } from '../../account'
import { day, schedule, newId, sendSms } from '../../core'
import type { World } from '../../core'
import { createSigningAddress } from '../../esign'
import { findStoredDocument } from '../../pages/documents'
import { isPaidOut, remainNeedPay } from '../finance/book'
import type { FinLoan, Paper } from '../finance/book'
import { loanTerms, paper, refuseAll, signAll, yuan } from '../finance/papers'
import { move, newLoan, payOut, repay, SOON } from '../finance/steps'
import { offerOf } from './products'
import type { PlantingOffer } from './products'

export interface PlantingLoan extends FinLoan {
  product: PlantingOffer
  /** Of the application. The loan itself is there once it has been granted. */
  creditId: string
  granted: boolean
  planArea: number
  /** The guarantor has told the farmer how to pay. */
  feeAsked?: boolean
}

export const ended = ['REFUSED', 'GIVEUP', 'CLOSEOFF']

export function newPlantingLoan(product: PlantingOffer, capital: number, fields: Partial<PlantingLoan> = {}): PlantingLoan {
  return { ...newLoan(product, capital), product, creditId: newId(), granted: false, planArea: 60, purpose: '2', ...fields }
}

/** What a mu of crops may be borrowed on, and from which area on somebody looks at the land first. */
const YUAN_PER_MU = 3000
const LARGE_AREA = 500

/** The loan as it stands after the application, or why none is taken. */
export function apply(world: World, loans: PlantingLoan[], form: CreditForm): PlantingLoan | string {
  const product = offerOf(form.productId)
  const [capital, planArea] = [Number(form.creditLimit), Number(form.planArea)]
  if (!product) return '没有找到该产品'
  if (!(capital > 0) || !(planArea > 0) || !form.accountPayee) return '申请信息不完整'
  if (capital > product.maxLoanAmount) return '申请金额超过该产品的最高额度'
  if (loans.some((one) => one.product === product && !ended.includes(one.status))) return '您在该产品下已有借款，请在申请记录中查看'
  const loan = newPlantingLoan(product, capital, { planArea, purpose: String(form.loanPurpose), form: { ...form } })
  loans.unshift(loan)
  if (capital > mul(planArea, YUAN_PER_MU)) move(loan, 'REFUSED', `申请金额超过计划种植面积可以借的金额（每亩${YUAN_PER_MU}元）`)
  else if (planArea > LARGE_AREA) {
    move(loan, 'SUPPLEMENT')
    next(world, loan, 'SUPPLEMENT', () => review(world, loan))
  } else review(world, loan)
  return loan
}

/** The next state, unless the loan was given up meanwhile. */
const next = (world: World, loan: PlantingLoan, status: string, run: () => void, seconds = SOON) =>
  schedule(world, seconds, () => loan.status === status && run())

function review(world: World, loan: PlantingLoan): void {
  move(loan, 'FIRSTAUDITING')
  next(world, loan, 'FIRSTAUDITING', () => {
    move(loan, 'SECONDAUDITING')
    next(world, loan, 'SECONDAUDITING', () => grant(world, loan))
  })
}

function grant(world: World, loan: PlantingLoan): void {
  Object.assign(loan, { granted: true, replyCapital: loan.capital })
  move(loan, 'LOANSIGN')
  if (!loan.product.isElsewhere) return
  // This lender asks for the signature itself.
  sendSms(world.phone, `【${loan.product.funderName}】您有一份借款合同待签署，请点击网址签署。`)
  next(
    world,
    loan,
    'LOANSIGN',
    () => {
      addContract(world, loan, '借款合同', 'SIGNATURE_COMPLETED')
      distribute(world, loan)
    },
    SOON * 4,
  )
}

/** What each contract binds to. */
const terms: Record<'借款合同' | '担保合同', (loan: PlantingLoan) => string[]> = {
  借款合同: (loan) => loanTerms(loan, '用于本季种植'),
  担保合同: (loan) => [
    `一、担保公司为乙方向甲方的借款${yuan(loan.replyCapital)}提供连带责任保证。`,
    `二、乙方一次性支付担保费用${yuan(10_000)}，付清后甲方放款。`,
  ],
}

export function addContract(world: World, loan: PlantingLoan, kind: keyof typeof terms, bizStatus: Paper['bizStatus']): void {
  loan.papers.push(paper(loan, kind, accountOf(world).identityCard.name, terms[kind](loan), bizStatus))
}

const unsigned = ({ papers }: FinLoan) => papers.filter(({ bizStatus }) => bizStatus === 'TO_BE_SIGNED')
/** Only those that can be signed now. */
export const contractsToSign = unsigned

export function makeContracts(world: World, loan: PlantingLoan): string | undefined {
  const kind = ({ LOANSIGN: '借款合同', GUARANTEESIGN: '担保合同' } as const)[loan.status]
  if (!kind) return '该借款现在没有需要签署的合同'
  if (!unsigned(loan).length) addContract(world, loan, kind, 'TO_BE_SIGNED')
  return undefined
}

/** The signing service sends the address to the farmer's phone as well. */
export function askToSign(world: World, loan: PlantingLoan): string | undefined {
  const [contract] = unsigned(loan)
  if (!contract) return undefined
  const { status } = loan
  const signed = () => {
    if (loan.status !== status) return '该借款的状态已变化，请返回刷新'
    signAll(loan)
    if (status === 'LOANSIGN' && loan.product.guaranteeType === 'PROMISE') move(loan, 'GUARANTEESIGN')
    else if (status === 'GUARANTEESIGN') awaitFee(world, loan)
    else distribute(world, loan)
    return undefined
  }
  const address = createSigningAddress(world, contract.contractTypeDesc, signed, findStoredDocument(contract.id))
  sendSms(world.phone, `【e签宝】您有一份${contract.contractTypeDesc}待签署，请点击网址签署。`)
  schedule(world, SOON * 2, signed)
  return address
}

/** The farmer pays by the address in the message. */
export function awaitFee(world: World, loan: PlantingLoan): void {
  move(loan, 'GUARANTEEPAY')
  loan.feeAsked = true
  sendSms(world.phone, '【担保公司】您的借款担保已签署，请点击网址支付担保费用。')
  next(world, loan, 'GUARANTEEPAY', () => distribute(world, loan), SOON * 4)
}

function distribute(world: World, loan: PlantingLoan): void {
  move(loan, 'DISTRIBUTION')
  next(world, loan, 'DISTRIBUTION', () => payOut(loan, day()))
}

/** Who has looked up where to pay does so at the bank: half of it first. */
export function awaitRepayment(world: World, loan: PlantingLoan): void {
  if (!isPaidOut(loan) || loan.repaying) return
  loan.repaying = true
  schedule(world, 90, () => {
    repay(world, loan, Math.round(loan.capital / 2))
    schedule(world, 90, () => repay(world, loan, remainNeedPay(loan)))
  })
}

/** What stood at some step from the beginning goes on from there. */
export function goOn(world: World, loan: PlantingLoan): void {
  const steps: Record<string, (() => void) | undefined> = {
    SUPPLEMENT: () => review(world, loan),
    SECONDAUDITING: () => grant(world, loan),
    DISTRIBUTION: () => payOut(loan, day()),
  }
  const step = steps[loan.status]
  if (step) next(world, loan, loan.status, step, 600)
}

const signingSteps = { 1: 'LOANSIGN', 2: 'GUARANTEESIGN', 3: 'GUARANTEEPAY' } as Record<string, string | undefined>

export function giveUp(loan: PlantingLoan, type: string): string | undefined {
  if (signingSteps[type] !== loan.status) return '该申请的状态已变化，请在申请记录中查看'
  refuseAll(loan)
  move(loan, 'GIVEUP')
  return undefined
}
