// How credits and loans move on: reviewed, signed, paid out, repaid. What the lender's people do happens by itself.
import type { CreditApplication, LoanApplication } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'
import { day, schedule, timestamp, newId, sendSms } from '../../core'
import type { World } from '../../core'
import { getWarehouse } from '..'
import { holdReceipts, createDocumentNumber, findProtocol, findReceipt, releaseReceipts } from '../store'
import type { Receipt } from '../store'
import { getBankAccount } from '../bank/statements'
import {
  findCreditLine,
  cargoValue,
  isPaidOut,
  availableCredit,
  maxLoanAmountOn,
  totalInterest,
  missingCollateralValue,
  owedCapital,
  otherCollateralIds,
  pledgedReceipts,
  protectionNumber,
  remainingDebt,
  usedCollateralIds,
  repaymentStatus,
  receiptValue,
  totalValue,
} from './records'
import type { CreditLine, FinanceRecords, FinLoan } from './records'
import { creditTerms, loanTerms, createContract, pledgeTerms, rejectUnsignedContracts, signContracts } from './contracts'
import { findProduct } from './products'
import type { Product } from './products'

export const STEP_SECONDS = 8

export function setStatus(one: CreditLine | FinLoan, status: string, opinion?: string, changedAt = timestamp()): void {
  Object.assign(one, { status, reviewComment: opinion, changedAt })
}

/** The lender sends the address of the signature by text message, and the customer signs there. */
function awaitSignature(world: World, one: CreditLine | FinLoan, signed: () => void): void {
  const [{ contractTypeDesc }] = one.contracts
  sendSms(world.phone, `【${one.product.funderName}】您有一份${contractTypeDesc}待签署，请点击网址签署。`)
  schedule(world, STEP_SECONDS, () => {
    if (!one.contracts.some(({ bizStatus }) => bizStatus === 'TO_BE_SIGNED')) return
    signed()
  })
}
/** Nobody gives the grain of others. */
const receiptsNamed = (world: World, { owner }: FinanceRecords, ids: unknown[]) =>
  ids.flatMap((id) => findReceipt(getWarehouse(world), id) ?? []).filter((receipt) => receipt.owner === owner)

// ---- credits ----

export function newCredit(product: Product, limit: number, fields: Partial<CreditLine> = {}): CreditLine {
  const at = timestamp()
  return {
    id: newId(),
    number: createDocumentNumber('SX'),
    product,
    limit,
    status: 'FIRSTAUDITING',
    appliedAt: at,
    changedAt: at,
    endsOn: day(365),
    contracts: [],
    ...fields,
  }
}

/** Why it is refused, or nothing. */
export function applyForCredit(world: World, book: FinanceRecords, form: CreditApplication): string | undefined {
  const product = findProduct(form.productId)
  if (!product) return '没有找到该产品'
  if (book.credits.some((one) => one.product === product && !/REFUSED|OVERDUE|FAILURE/.test(one.status)))
    return '您已申请过该产品的授信，请在申请记录中查看'
  const receipts = receiptsNamed(
    world,
    book,
    (form.warehouseReceiptList ?? []).map(({ id }) => id),
  )
  // No more than what was chosen as security is good for.
  const worth = receipts.length ? maxLoanAmountOn(receipts, product) : Number(form.maxCreditAmount || form.creditLimit)
  const limit = Math.min(worth || 0, product.maxLoanAmount ?? 0)
  // Some lenders look at it in their own rooms.
  const status = product.funderCode ? 'FUNDERAUDITING' : 'FIRSTAUDITING'
  const agreementSn = form.agreementSn || receipts[0]?.protocolCode
  // A credit line ends with the agreement under which its grain is stored.
  const endsOn = [day(365), findProtocol(getWarehouse(world), agreementSn)?.endsOn ?? ''].filter(Boolean).sort()[0]
  const credit = newCredit(product, Math.floor(limit / 100) * 100, { status, agreementSn, endsOn })
  const hindrance = receipts.length ? holdReceipts(receipts, 'pledge', credit.number) : undefined
  if (hindrance) return hindrance
  book.credits.unshift(credit)
  schedule(world, STEP_SECONDS, () => {
    if (!product.funderCode) setStatus(credit, 'SECONDAUDITING')
    schedule(world, STEP_SECONDS, () => {
      credit.contracts = [createContract(credit, '授信合同', form.customerName, creditTerms(credit), 'TO_BE_SIGNED')]
      setStatus(credit, 'TOBE_SIGNED')
      awaitSignature(world, credit, () => {
        signContracts(credit)
        setStatus(credit, 'EFFECTIVE')
      })
    })
  })
  return undefined
}

// ---- loans ----

export function newLoan(product: Product, capital: number, fields: Partial<FinLoan> = {}): FinLoan {
  const at = timestamp()
  return {
    id: newId(),
    number: createDocumentNumber('JK'),
    product,
    capital,
    status: 'FIRSTAUDITING',
    appliedAt: at,
    changedAt: at,
    rate: product.minLoanRate ?? 0,
    months: product.loanPeriod ?? 12,
    purpose: '购买种子化肥',
    form: {},
    files: [],
    contracts: [],
    payouts: [],
    repayments: [],
    returnedReceipts: [],
    ...fields,
  }
}

export const PURPOSE_TOO_SHORT = '借款用途请写具体，例如“购买种子化肥”，修改后重新提交'
/** A lender wants to know what the money is for, and gives none that pays another loan. */
const complaint = ({ purpose }: FinLoan) => (purpose.length < 3 ? PURPOSE_TOO_SHORT : undefined)
const isRefused = ({ purpose }: FinLoan) => /还贷|还款|还债|炒/.test(purpose)

function take(loan: FinLoan, form: LoanApplication): void {
  Object.assign(loan, {
    capital: Number(form.capital),
    rate: Math.max(Number(form.interestRate), loan.product.minLoanRate ?? 0) || loan.rate,
    months: Number(form.loanLife) || loan.months,
    purpose: String(form.remark ?? ''),
    files: form.fileList ?? [],
    form: { ...form },
  })
}

/** Whether what secures it is worth the loan. */
function shortfall(book: FinanceRecords, loan: FinLoan, receipts: Receipt[]): string | undefined {
  const { product, capital } = loan
  if (!(capital >= 1000)) return '借款金额不能小于1000'
  if (capital > (product.maxLoanAmount ?? 0)) return '借款金额超过该产品的最高额度'
  if (loan.months > (product.loanPeriod ?? 12)) return `借款期限最长${product.loanPeriod}个月`
  const credit = findCreditLine(book, loan.creditId)
  if (product.creditType === 1 && !credit) return '请先申请该产品的授信'
  if (product.guaranteeType === 'PLEDGE' && !credit && !receipts.length && !otherCollateralIds(loan).length) return '请选择质押物'
  if (credit && capital > availableCredit(book, credit)) return '借款金额超过可用额度'
  if (usedCollateralIds(book, loan.id).some((id) => otherCollateralIds(loan).includes(id))) return '所选合同或订单已用于其他借款'
  if (receipts.length && capital > maxLoanAmountOn(receipts, product, protectionNumber(loan))) return '借款金额超过所选仓单可以借的金额'
  if (cargoValue(loan) && capital > div(mul(cargoValue(loan), product.pledgeRate ?? 0), 100)) return '借款金额超过所选合同可以借的金额'
  return undefined
}

const chosenIn = (world: World, book: FinanceRecords, form: LoanApplication) =>
  receiptsNamed(
    world,
    book,
    ((form.warehouseReceiptList ?? []) as { id?: string }[]).map(({ id }) => id),
  )

export function applyForLoan(world: World, book: FinanceRecords, form: LoanApplication): string | undefined {
  const product = findProduct(form.productId)
  if (!product) return '没有找到该产品'
  const credit = findCreditLine(book, form.creditId)
  const loan = newLoan(product, 0, { creditId: credit?.id })
  take(loan, form)
  const receipts = chosenIn(world, book, form)
  const hindrance = shortfall(book, loan, receipts) ?? (receipts.length ? holdReceipts(receipts, 'pledge', loan.number) : undefined)
  if (hindrance) return hindrance
  book.loans.unshift(loan)
  review(world, loan)
  return undefined
}

/** An application that was sent back comes again with what was changed. */
export function changeLoan(world: World, book: FinanceRecords, loan: FinLoan, form: LoanApplication): string | undefined {
  if (!['REJECT', 'REFUSED'].includes(loan.status)) return '该申请不能修改'
  const { status, reviewComment } = loan
  const before = pledgedReceipts(world, loan)
  const receipts = chosenIn(world, book, form)
  const changed = { ...loan, capital: Number(form.capital), months: Number(form.loanLife) || loan.months, form: { ...form } }
  // Its own amount is no part of what is under application any more.
  setStatus(loan, 'CHANGING')
  const hindrance = shortfall(book, changed, receipts)
  releaseReceipts(before, loan.number)
  const tied = hindrance ?? (receipts.length ? holdReceipts(receipts, 'pledge', loan.number) : undefined)
  if (tied) {
    if (before.length) holdReceipts(before, 'pledge', loan.number)
    setStatus(loan, status, reviewComment)
    return tied
  }
  take(loan, form)
  setStatus(loan, 'FIRSTAUDITING')
  review(world, loan)
  return undefined
}

export function cancelLoanApplication(world: World, loan: FinLoan): string | undefined {
  if (isPaidOut(loan) || ['CLOSEOFF', 'GIVEUP', 'REFUSED'].includes(loan.status)) return '该申请不能放弃'
  releaseReceipts(pledgedReceipts(world, loan), loan.number)
  rejectUnsignedContracts(loan)
  setStatus(loan, 'GIVEUP')
  return undefined
}

function review(world: World, loan: FinLoan): void {
  /** The loan may have been given up meanwhile. */
  const next = (status: string, run: () => void) => schedule(world, STEP_SECONDS, () => loan.status === status && run())
  next('FIRSTAUDITING', () => {
    const objection = complaint(loan)
    if (objection) return setStatus(loan, 'REJECT', objection)
    if (isRefused(loan)) {
      releaseReceipts(pledgedReceipts(world, loan), loan.number)
      return setStatus(loan, 'REFUSED', '借款用途不符合本产品要求')
    }
    setStatus(loan, 'SECONDAUDITING')
    next('SECONDAUDITING', () => {
      const signer = String(loan.form.customerName ?? '')
      loan.replyCapital = loan.capital
      const pledged = pledgedReceipts(world, loan)
      loan.contracts = [
        createContract(loan, '借款合同', signer, loanTerms(loan, `用于${loan.purpose}`), 'TO_BE_SIGNED'),
        ...(pledged.length ? [createContract(loan, '质押合同', signer, pledgeTerms(loan, pledged), 'TO_BE_SIGNED')] : []),
      ]
      setStatus(loan, 'NEEDSIGN')
      awaitSignature(world, loan, () => {
        if (loan.status !== 'NEEDSIGN') return
        signContracts(loan)
        setStatus(loan, 'EFFECTIVE')
        next('EFFECTIVE', () => payOut(loan, day(), sellerOf(world, loan)))
      })
    })
  })
}

/** Who has looked up where to pay does so at the bank: half of it first. */
export function scheduleRepayment(world: World, loan: FinLoan): void {
  if (!isPaidOut(loan) || loan.isRepaying) return
  loan.isRepaying = true
  schedule(world, 300, () => {
    repay(world, loan, Math.round(owedCapital(loan) / 2))
    schedule(world, 90, () => repay(world, loan, remainingDebt(loan)))
  })
}

/** Money to buy grain with goes to the company that keeps the grain; any other loan is paid as its form says. */
const sellerOf = (world: World, loan: FinLoan) =>
  loan.product.productType === 'AGENCY_PROCUREMENT'
    ? getBankAccount(pledgedReceipts(world, loan)[0]?.site.platformId)?.accountNumber
    : undefined

export function payOut(loan: FinLoan, paidOn: string, seller?: string): void {
  const {
    accountPayee = '',
    trusteeAccount,
    customerName = '',
  } = loan.form as { accountPayee?: string; trusteeAccount?: string; customerName?: string }
  loan.replyCapital ??= loan.capital
  if (!loan.contracts.length)
    loan.contracts = [createContract(loan, '借款合同', customerName, loanTerms(loan, `用于${loan.purpose}`), 'SIGNATURE_COMPLETED', paidOn)]
  loan.payouts = [{ loanAmount: loan.replyCapital, loanDate: paidOn, accountNo: seller || trusteeAccount || accountPayee }]
  const due = new Date(`${paidOn}T12:00:00`)
  due.setMonth(due.getMonth() + loan.months)
  // A shorter month ends earlier.
  if (due.getDate() !== Number(paidOn.slice(8))) due.setDate(0)
  Object.assign(loan, { paidOn, dueOn: day(Math.round((due.getTime() - Date.now()) / 86_400_000)) })
  setStatus(loan, repaymentStatus(loan), undefined, paidOn === day() ? timestamp() : `${paidOn} 10:24:00`)
}

function giveBack(loan: FinLoan, receipts: Receipt[], at?: string): void {
  loan.returnedReceipts.push(...receipts.map((receipt) => ({ ...receipt })))
  releaseReceipts(receipts, loan.number, at)
}

/** Money has come to the lender's account: interest first, then capital. With the last of it the grain is free again. */
export function repay(world: World, loan: FinLoan, total: number, at = timestamp()): void {
  if (!isPaidOut(loan) || !(total > 0)) return
  const paidInterest = add(0, ...loan.repayments.map(({ repaymentInterest }) => repaymentInterest))
  const interest = Math.min(total, Math.max(0, sub(totalInterest(loan, at.slice(0, 10)), paidInterest)))
  const capital = Math.min(sub(total, interest), owedCapital(loan))
  const remain = sub(owedCapital(loan), capital)
  loan.repayments.push({
    repaymentDate: at.slice(0, 10),
    serialNo: createDocumentNumber('HK'),
    repaymentTotal: add(interest, capital),
    repaymentCapital: capital,
    repaymentInterest: interest,
    repaymentRemain: remain,
  })
  setStatus(loan, repaymentStatus(loan), undefined, at)
  if (!remain && !loan.keepsPledge) giveBack(loan, pledgedReceipts(world, loan), at)
}

/** Grain was sold to pay back what is owed: the money goes to whichever loan is due first, and on to the next. */
export function repayLoans(world: World, { loans }: FinanceRecords, money: number): void {
  let left = money
  for (const loan of loans.filter(isPaidOut).sort((one, other) => one.dueOn!.localeCompare(other.dueOn!))) {
    const part = Math.min(left, remainingDebt(loan))
    repay(world, loan, part)
    left = sub(left, part)
  }
}

// ---- what secures a loan ----

/** Gives receipts back while the rest is still worth the loan. */
export function releasePledge(world: World, loan: FinLoan, ids: string[]): string | undefined {
  const held = pledgedReceipts(world, loan)
  const leaving = held.filter(({ id }) => ids.includes(id))
  if (!leaving.length || leaving.length < ids.length) return '所选仓单不在本笔借款的质押中'
  const rest = sub(totalValue(held), ...leaving.map(receiptValue))
  // All that was repaid counts, its interest too.
  if (div(mul(rest, loan.product.pledgeRate ?? 0), 100) < sub(remainingDebt(loan), totalInterest(loan)))
    return '剩余质押物价值不足，不能解押所选仓单'
  giveBack(loan, leaving)
  return undefined
}

export function addPledge(world: World, book: FinanceRecords, loan: FinLoan, ids: string[]): string | undefined {
  const receipts = receiptsNamed(world, book, ids)
  if (!missingCollateralValue(world, loan)) return '质押物价值充足，不需要增补'
  return holdReceipts(receipts, 'pledge', loan.number)
}
