// How credits and loans move on: reviewed, signed, paid out, repaid. What the lender's people do happens by itself.
import type { CreditApplication, LoanApplication } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'
import { day, schedule, timestamp, newId, sendSms } from '../../core'
import type { World } from '../../core'
import { warehouseOf } from '..'
import { claim, nextNumber, protocolOf, receiptOf, release } from '../store'
import type { Receipt } from '../store'
import { accountFor } from '../bank/statements'
import {
  creditOf,
  cargoValue,
  isPaidOut,
  leftOf,
  lentOn,
  loanInterest,
  missingValue,
  owedCapital,
  pledgedBy,
  pledgedFor,
  protectionOf,
  remainNeedPay,
  securing,
  standing,
  valueOf,
  valueOfAll,
} from './book'
import type { Credit, FinanceBook, FinLoan } from './book'
import { creditTerms, loanTerms, paper, pledgeTerms, refuseAll, signAll } from './papers'
import { productOf } from './products'
import type { Product } from './products'

export const SOON = 8

export function move(one: Credit | FinLoan, status: string, opinion?: string, changedAt = timestamp()): void {
  Object.assign(one, { status, opinion, changedAt })
}

/** The lender sends the address of the signature by text message, and the customer signs there. */
function awaitSignature(world: World, one: Credit | FinLoan, signed: () => void): void {
  const [{ contractTypeDesc }] = one.papers
  sendSms(world.phone, `【${one.product.funderName}】您有一份${contractTypeDesc}待签署，请点击网址签署。`)
  schedule(world, SOON, () => {
    if (!one.papers.some(({ bizStatus }) => bizStatus === 'TO_BE_SIGNED')) return
    signed()
  })
}
/** Nobody gives the grain of others. */
const receiptsNamed = (world: World, { owner }: FinanceBook, ids: unknown[]) =>
  ids.flatMap((id) => receiptOf(warehouseOf(world), id) ?? []).filter((receipt) => receipt.owner === owner)

// ---- credits ----

export function newCredit(product: Product, limit: number, fields: Partial<Credit> = {}): Credit {
  const at = timestamp()
  return {
    id: newId(),
    number: nextNumber('SX'),
    product,
    limit,
    status: 'FIRSTAUDITING',
    appliedAt: at,
    changedAt: at,
    endsOn: day(365),
    papers: [],
    ...fields,
  }
}

/** Why it is refused, or nothing. */
export function applyForCredit(world: World, book: FinanceBook, form: CreditApplication): string | undefined {
  const product = productOf(form.productId)
  if (!product) return '没有找到该产品'
  if (book.credits.some((one) => one.product === product && !/REFUSED|OVERDUE|FAILURE/.test(one.status)))
    return '您已申请过该产品的授信，请在申请记录中查看'
  const receipts = receiptsNamed(
    world,
    book,
    (form.warehouseReceiptList ?? []).map(({ id }) => id),
  )
  // No more than what was chosen as security is good for.
  const worth = receipts.length ? lentOn(receipts, product) : Number(form.maxCreditAmount || form.creditLimit)
  const limit = Math.min(worth || 0, product.maxLoanAmount ?? 0)
  // Some lenders look at it in their own rooms.
  const status = product.funderCode ? 'FUNDERAUDITING' : 'FIRSTAUDITING'
  const agreementSn = form.agreementSn || receipts[0]?.protocolCode
  // A credit line ends with the agreement under which its grain is stored.
  const endsOn = [day(365), protocolOf(warehouseOf(world), agreementSn)?.endsOn ?? ''].filter(Boolean).sort()[0]
  const credit = newCredit(product, Math.floor(limit / 100) * 100, { status, agreementSn, endsOn })
  const hindrance = receipts.length ? claim(receipts, 'pledge', credit.number) : undefined
  if (hindrance) return hindrance
  book.credits.unshift(credit)
  schedule(world, SOON, () => {
    if (!product.funderCode) move(credit, 'SECONDAUDITING')
    schedule(world, SOON, () => {
      credit.papers = [paper(credit, '授信合同', form.customerName, creditTerms(credit), 'TO_BE_SIGNED')]
      move(credit, 'TOBE_SIGNED')
      awaitSignature(world, credit, () => {
        signAll(credit)
        move(credit, 'EFFECTIVE')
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
    number: nextNumber('JK'),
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
    papers: [],
    payouts: [],
    repayments: [],
    returned: [],
    ...fields,
  }
}

export const TOO_SHORT = '借款用途请写具体，例如“购买种子化肥”，修改后重新提交'
/** A lender wants to know what the money is for, and gives none that pays another loan. */
const complaint = ({ purpose }: FinLoan) => (purpose.length < 3 ? TOO_SHORT : undefined)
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
function shortfall(book: FinanceBook, loan: FinLoan, receipts: Receipt[]): string | undefined {
  const { product, capital } = loan
  if (!(capital >= 1000)) return '借款金额不能小于1000'
  if (capital > (product.maxLoanAmount ?? 0)) return '借款金额超过该产品的最高额度'
  if (loan.months > (product.loanPeriod ?? 12)) return `借款期限最长${product.loanPeriod}个月`
  const credit = creditOf(book, loan.creditId)
  if (product.creditType === 1 && !credit) return '请先申请该产品的授信'
  if (product.guaranteeType === 'PLEDGE' && !credit && !receipts.length && !pledgedBy(loan).length) return '请选择质押物'
  if (credit && capital > leftOf(book, credit)) return '借款金额超过可用额度'
  if (securing(book, loan.id).some((id) => pledgedBy(loan).includes(id))) return '所选合同或订单已用于其他借款'
  if (receipts.length && capital > lentOn(receipts, product, protectionOf(loan))) return '借款金额超过所选仓单可以借的金额'
  if (cargoValue(loan) && capital > div(mul(cargoValue(loan), product.pledgeRate ?? 0), 100)) return '借款金额超过所选合同可以借的金额'
  return undefined
}

const chosenIn = (world: World, book: FinanceBook, form: LoanApplication) =>
  receiptsNamed(
    world,
    book,
    ((form.warehouseReceiptList ?? []) as { id?: string }[]).map(({ id }) => id),
  )

export function applyForLoan(world: World, book: FinanceBook, form: LoanApplication): string | undefined {
  const product = productOf(form.productId)
  if (!product) return '没有找到该产品'
  const credit = creditOf(book, form.creditId)
  const loan = newLoan(product, 0, { creditId: credit?.id })
  take(loan, form)
  const receipts = chosenIn(world, book, form)
  const hindrance = shortfall(book, loan, receipts) ?? (receipts.length ? claim(receipts, 'pledge', loan.number) : undefined)
  if (hindrance) return hindrance
  book.loans.unshift(loan)
  review(world, loan)
  return undefined
}

/** An application that was sent back comes again with what was changed. */
export function changeLoan(world: World, book: FinanceBook, loan: FinLoan, form: LoanApplication): string | undefined {
  if (!['REJECT', 'REFUSED'].includes(loan.status)) return '该申请不能修改'
  const { status, opinion } = loan
  const before = pledgedFor(world, loan)
  const receipts = chosenIn(world, book, form)
  const changed = { ...loan, capital: Number(form.capital), months: Number(form.loanLife) || loan.months, form: { ...form } }
  // Its own amount is no part of what is under application any more.
  move(loan, 'CHANGING')
  const hindrance = shortfall(book, changed, receipts)
  release(before, loan.number)
  const tied = hindrance ?? (receipts.length ? claim(receipts, 'pledge', loan.number) : undefined)
  if (tied) {
    if (before.length) claim(before, 'pledge', loan.number)
    move(loan, status, opinion)
    return tied
  }
  take(loan, form)
  move(loan, 'FIRSTAUDITING')
  review(world, loan)
  return undefined
}

export function giveUp(world: World, loan: FinLoan): string | undefined {
  if (isPaidOut(loan) || ['CLOSEOFF', 'GIVEUP', 'REFUSED'].includes(loan.status)) return '该申请不能放弃'
  release(pledgedFor(world, loan), loan.number)
  refuseAll(loan)
  move(loan, 'GIVEUP')
  return undefined
}

function review(world: World, loan: FinLoan): void {
  /** The loan may have been given up meanwhile. */
  const next = (status: string, run: () => void) => schedule(world, SOON, () => loan.status === status && run())
  next('FIRSTAUDITING', () => {
    const objection = complaint(loan)
    if (objection) return move(loan, 'REJECT', objection)
    if (isRefused(loan)) {
      release(pledgedFor(world, loan), loan.number)
      return move(loan, 'REFUSED', '借款用途不符合本产品要求')
    }
    move(loan, 'SECONDAUDITING')
    next('SECONDAUDITING', () => {
      const signer = String(loan.form.customerName ?? '')
      loan.replyCapital = loan.capital
      const pledged = pledgedFor(world, loan)
      loan.papers = [
        paper(loan, '借款合同', signer, loanTerms(loan, `用于${loan.purpose}`), 'TO_BE_SIGNED'),
        ...(pledged.length ? [paper(loan, '质押合同', signer, pledgeTerms(loan, pledged), 'TO_BE_SIGNED')] : []),
      ]
      move(loan, 'NEEDSIGN')
      awaitSignature(world, loan, () => {
        if (loan.status !== 'NEEDSIGN') return
        signAll(loan)
        move(loan, 'EFFECTIVE')
        next('EFFECTIVE', () => payOut(loan, day(), sellerOf(world, loan)))
      })
    })
  })
}

/** Who has looked up where to pay does so at the bank: half of it first. */
export function payBack(world: World, loan: FinLoan): void {
  if (!isPaidOut(loan) || loan.repaying) return
  loan.repaying = true
  schedule(world, 300, () => {
    repay(world, loan, Math.round(owedCapital(loan) / 2))
    schedule(world, 90, () => repay(world, loan, remainNeedPay(loan)))
  })
}

/** Money to buy grain with goes to the company that keeps the grain; any other loan is paid as its form says. */
const sellerOf = (world: World, loan: FinLoan) =>
  loan.product.productType === 'AGENCY_PROCUREMENT' ? accountFor(pledgedFor(world, loan)[0]?.place.platformId)?.accountNumber : undefined

export function payOut(loan: FinLoan, paidOn: string, seller?: string): void {
  const {
    accountPayee = '',
    trusteeAccount,
    customerName = '',
  } = loan.form as { accountPayee?: string; trusteeAccount?: string; customerName?: string }
  loan.replyCapital ??= loan.capital
  if (!loan.papers.length)
    loan.papers = [paper(loan, '借款合同', customerName, loanTerms(loan, `用于${loan.purpose}`), 'SIGNATURE_COMPLETED', paidOn)]
  loan.payouts = [{ loanAmount: loan.replyCapital, loanDate: paidOn, accountNo: seller || trusteeAccount || accountPayee }]
  const due = new Date(`${paidOn}T12:00:00`)
  due.setMonth(due.getMonth() + loan.months)
  // A shorter month ends earlier.
  if (due.getDate() !== Number(paidOn.slice(8))) due.setDate(0)
  Object.assign(loan, { paidOn, dueOn: day(Math.round((due.getTime() - Date.now()) / 86_400_000)) })
  move(loan, standing(loan), undefined, paidOn === day() ? timestamp() : `${paidOn} 10:24:00`)
}

function giveBack(loan: FinLoan, receipts: Receipt[], at?: string): void {
  loan.returned.push(...receipts.map((receipt) => ({ ...receipt })))
  release(receipts, loan.number, at)
}

/** Money has come to the lender's account: interest first, then capital. With the last of it the grain is free again. */
export function repay(world: World, loan: FinLoan, total: number, at = timestamp()): void {
  if (!isPaidOut(loan) || !(total > 0)) return
  const paidInterest = add(0, ...loan.repayments.map(({ repaymentInterest }) => repaymentInterest))
  const interest = Math.min(total, Math.max(0, sub(loanInterest(loan, at.slice(0, 10)), paidInterest)))
  const capital = Math.min(sub(total, interest), owedCapital(loan))
  const remain = sub(owedCapital(loan), capital)
  loan.repayments.push({
    repaymentDate: at.slice(0, 10),
    serialNo: nextNumber('HK'),
    repaymentTotal: add(interest, capital),
    repaymentCapital: capital,
    repaymentInterest: interest,
    repaymentRemain: remain,
  })
  move(loan, standing(loan), undefined, at)
  if (!remain && !loan.keepsPledge) giveBack(loan, pledgedFor(world, loan), at)
}

/** Grain was sold to pay back what is owed: the money goes to whichever loan is due first, and on to the next. */
export function repayFrom(world: World, { loans }: FinanceBook, money: number): void {
  let left = money
  for (const loan of loans.filter(isPaidOut).sort((one, other) => one.dueOn!.localeCompare(other.dueOn!))) {
    const part = Math.min(left, remainNeedPay(loan))
    repay(world, loan, part)
    left = sub(left, part)
  }
}

// ---- what secures a loan ----

/** Gives receipts back while the rest is still worth the loan. */
export function releasePledge(world: World, loan: FinLoan, ids: string[]): string | undefined {
  const held = pledgedFor(world, loan)
  const leaving = held.filter(({ id }) => ids.includes(id))
  if (!leaving.length || leaving.length < ids.length) return '所选仓单不在本笔借款的质押中'
  const rest = sub(valueOfAll(held), ...leaving.map(valueOf))
  // All that was repaid counts, its interest too.
  if (div(mul(rest, loan.product.pledgeRate ?? 0), 100) < sub(remainNeedPay(loan), loanInterest(loan)))
    return '剩余质押物价值不足，不能解押所选仓单'
  giveBack(loan, leaving)
  return undefined
}

export function addPledge(world: World, book: FinanceBook, loan: FinLoan, ids: string[]): string | undefined {
  const receipts = receiptsNamed(world, book, ids)
  if (!missingValue(world, loan)) return '质押物价值充足，不需要增补'
  return claim(receipts, 'pledge', loan.number)
}
