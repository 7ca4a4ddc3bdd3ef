// The steps of credit lines and loans: review, signature, payout, repayment. The lender's steps run after some seconds.
import type { CreditApplication, LoanApplication } from '@/api/finance'
import { add, div, mul, sub } from '@/utils/decimal'
import { getDateFromToday, schedule, getTimestamp, createId, sendSms } from '../../core'
import type { User } from '../../core'
import { getWarehouse } from '..'
import { reserveReceipts, createDocumentNumber, findAgreement, findReceipt, releaseReceipts } from '../store'
import type { Receipt } from '../store'
import { getBankAccount } from '../bank/statements'
import {
  findCreditLine,
  calculateCargoValue,
  isPaidOut,
  calculateAvailableCredit,
  calculateMaxLoanAmountOn,
  calculateTotalInterest,
  calculateMissingCollateralValue,
  calculateOwedCapital,
  listOtherCollateralIds,
  listPledgedReceipts,
  getProtectionNumber,
  calculateRemainingDebt,
  listUsedCollateralIds,
  getRepaymentStatus,
  calculateReceiptValue,
  calculateTotalValue,
} from './records'
import type { CreditLine, FinanceRecords, FinanceLoan } from './records'
import { writeCreditTerms, writeLoanTerms, createContract, writePledgeTerms, rejectUnsignedContracts, signContracts } from './contracts'
import { findProduct } from './products'
import type { Product } from './products'

export const STEP_SECONDS = 8

export function setStatus(application: CreditLine | FinanceLoan, status: string, reviewComment?: string, changedAt = getTimestamp()): void {
  Object.assign(application, { status, reviewComment, changedAt })
}

/** Asks the customer by text message to sign the contract, and simulates the signature after some seconds. */
function awaitSignature(user: User, application: CreditLine | FinanceLoan, onSigned: () => void): void {
  const [{ contractTypeDesc }] = application.contracts
  sendSms(user.phone, `【${application.product.funderName}】您有一份${contractTypeDesc}待签署，请点击网址签署。`)
  schedule(user, STEP_SECONDS, () => {
    if (!application.contracts.some(({ bizStatus }) => bizStatus === 'TO_BE_SIGNED')) return
    onSigned()
  })
}
/** Finds receipts by id or number, and ignores receipts of other owners. */
const findOwnReceipts = (user: User, { ownerId }: FinanceRecords, ids: unknown[]) =>
  ids.flatMap((id) => findReceipt(getWarehouse(user), id) ?? []).filter((receipt) => receipt.ownerId === ownerId)

// ---- credit lines ----

export function createCreditLine(product: Product, limit: number, fields: Partial<CreditLine> = {}): CreditLine {
  const currentTime = getTimestamp()
  return {
    id: createId(),
    number: createDocumentNumber('SX'),
    product,
    limit,
    status: 'FIRSTAUDITING',
    appliedAt: currentTime,
    changedAt: currentTime,
    endsOn: getDateFromToday(365),
    contracts: [],
    ...fields,
  }
}

/** Applies for a credit line. Returns the reason if the application is refused. */
export function applyForCredit(user: User, records: FinanceRecords, form: CreditApplication): string | undefined {
  const product = findProduct(form.productId)
  if (!product) return '没有找到该产品'
  if (records.creditLines.some((existing) => existing.product === product && !/REFUSED|OVERDUE|FAILURE/.test(existing.status)))
    return '您已申请过该产品的授信，请在申请记录中查看'
  const receipts = findOwnReceipts(
    user,
    records,
    (form.warehouseReceiptList ?? []).map(({ id }) => id),
  )
  // If the customer pledges receipts, their value limits the credit line.
  const maxAmount = receipts.length ? calculateMaxLoanAmountOn(receipts, product) : Number(form.maxCreditAmount || form.creditLimit)
  const limit = Math.min(maxAmount || 0, product.maxLoanAmount ?? 0)
  // Lenders with a funder code review applications themselves. For the others, the finance platform does.
  const status = product.funderCode ? 'FUNDERAUDITING' : 'FIRSTAUDITING'
  const agreementSn = form.agreementSn || receipts[0]?.protocolCode
  // A credit line ends at the latest with the cooperation agreement under which its grain is stored.
  const endsOn = [getDateFromToday(365), findAgreement(getWarehouse(user), agreementSn)?.endsOn ?? ''].filter(Boolean).sort()[0]
  const creditLine = createCreditLine(product, Math.floor(limit / 100) * 100, { status, agreementSn, endsOn })
  const refusal = receipts.length ? reserveReceipts(receipts, 'pledge', creditLine.number) : undefined
  if (refusal) return refusal
  records.creditLines.unshift(creditLine)
  schedule(user, STEP_SECONDS, () => {
    if (!product.funderCode) setStatus(creditLine, 'SECONDAUDITING')
    schedule(user, STEP_SECONDS, () => {
      creditLine.contracts = [createContract(creditLine, '授信合同', form.customerName, writeCreditTerms(creditLine), 'TO_BE_SIGNED')]
      setStatus(creditLine, 'TOBE_SIGNED')
      awaitSignature(user, creditLine, () => {
        signContracts(creditLine)
        setStatus(creditLine, 'EFFECTIVE')
      })
    })
  })
  return undefined
}

// ---- loans ----

export function createLoan(product: Product, capital: number, fields: Partial<FinanceLoan> = {}): FinanceLoan {
  const currentTime = getTimestamp()
  return {
    id: createId(),
    number: createDocumentNumber('JK'),
    product,
    capital,
    status: 'FIRSTAUDITING',
    appliedAt: currentTime,
    changedAt: currentTime,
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
/** Returns the error in the purpose of a loan. The customer must then correct the application. */
const getPurposeError = ({ purpose }: FinanceLoan) => (purpose.length < 3 ? PURPOSE_TOO_SHORT : undefined)
const hasForbiddenPurpose = ({ purpose }: FinanceLoan) => /还贷|还款|还债|炒/.test(purpose)

function applyForm(loan: FinanceLoan, form: LoanApplication): void {
  Object.assign(loan, {
    capital: Number(form.capital),
    rate: Math.max(Number(form.interestRate), loan.product.minLoanRate ?? 0) || loan.rate,
    months: Number(form.loanLife) || loan.months,
    purpose: String(form.remark ?? ''),
    files: form.fileList ?? [],
    form: { ...form },
  })
}

/** Returns why the loan can't be granted, such as too little collateral, or undefined if it can. */
function getLoanRefusal(records: FinanceRecords, loan: FinanceLoan, receipts: Receipt[]): string | undefined {
  const { product, capital } = loan
  if (!(capital >= 1000)) return '借款金额不能小于1000'
  if (capital > (product.maxLoanAmount ?? 0)) return '借款金额超过该产品的最高额度'
  if (loan.months > (product.loanPeriod ?? 12)) return `借款期限最长${product.loanPeriod}个月`
  const creditLine = findCreditLine(records, loan.creditId)
  if (product.creditType === 1 && !creditLine) return '请先申请该产品的授信'
  if (product.guaranteeType === 'PLEDGE' && !creditLine && !receipts.length && !listOtherCollateralIds(loan).length) return '请选择质押物'
  if (creditLine && capital > calculateAvailableCredit(records, creditLine)) return '借款金额超过可用额度'
  if (listUsedCollateralIds(records, loan.id).some((id) => listOtherCollateralIds(loan).includes(id))) return '所选合同或订单已用于其他借款'
  if (receipts.length && capital > calculateMaxLoanAmountOn(receipts, product, getProtectionNumber(loan)))
    return '借款金额超过所选仓单可以借的金额'
  if (calculateCargoValue(loan) && capital > div(mul(calculateCargoValue(loan), product.pledgeRate ?? 0), 100))
    return '借款金额超过所选合同可以借的金额'
  return undefined
}

const findChosenReceipts = (user: User, records: FinanceRecords, form: LoanApplication) =>
  findOwnReceipts(
    user,
    records,
    ((form.warehouseReceiptList ?? []) as { id?: string }[]).map(({ id }) => id),
  )

export function applyForLoan(user: User, records: FinanceRecords, form: LoanApplication): string | undefined {
  const product = findProduct(form.productId)
  if (!product) return '没有找到该产品'
  const creditLine = findCreditLine(records, form.creditId)
  const loan = createLoan(product, 0, { creditId: creditLine?.id })
  applyForm(loan, form)
  const receipts = findChosenReceipts(user, records, form)
  const refusal =
    getLoanRefusal(records, loan, receipts) ?? (receipts.length ? reserveReceipts(receipts, 'pledge', loan.number) : undefined)
  if (refusal) return refusal
  records.loans.unshift(loan)
  scheduleReview(user, loan)
  return undefined
}

/** Submits a loan application again that was sent back or refused. */
export function resubmitLoanApplication(user: User, records: FinanceRecords, loan: FinanceLoan, form: LoanApplication): string | undefined {
  if (!['REJECT', 'REFUSED'].includes(loan.status)) return '该申请不能修改'
  const { status, reviewComment } = loan
  const previousReceipts = listPledgedReceipts(user, loan)
  const receipts = findChosenReceipts(user, records, form)
  const changedLoan = { ...loan, capital: Number(form.capital), months: Number(form.loanLife) || loan.months, form: { ...form } }
  // In this status the loan's old amount doesn't count as requested, so the check below counts only the new amount.
  setStatus(loan, 'CHANGING')
  const refusal = getLoanRefusal(records, changedLoan, receipts)
  releaseReceipts(previousReceipts, loan.number)
  const finalRefusal = refusal ?? (receipts.length ? reserveReceipts(receipts, 'pledge', loan.number) : undefined)
  if (finalRefusal) {
    if (previousReceipts.length) reserveReceipts(previousReceipts, 'pledge', loan.number)
    setStatus(loan, status, reviewComment)
    return finalRefusal
  }
  applyForm(loan, form)
  setStatus(loan, 'FIRSTAUDITING')
  scheduleReview(user, loan)
  return undefined
}

export function cancelLoanApplication(user: User, loan: FinanceLoan): string | undefined {
  if (isPaidOut(loan) || ['CLOSEOFF', 'GIVEUP', 'REFUSED'].includes(loan.status)) return '该申请不能放弃'
  releaseReceipts(listPledgedReceipts(user, loan), loan.number)
  rejectUnsignedContracts(loan)
  setStatus(loan, 'GIVEUP')
  return undefined
}

function scheduleReview(user: User, loan: FinanceLoan): void {
  /** Runs the next step unless the status has changed, such as by a cancellation. */
  const scheduleStep = (status: string, run: () => void) => schedule(user, STEP_SECONDS, () => loan.status === status && run())
  scheduleStep('FIRSTAUDITING', () => {
    const purposeError = getPurposeError(loan)
    if (purposeError) return setStatus(loan, 'REJECT', purposeError)
    if (hasForbiddenPurpose(loan)) {
      releaseReceipts(listPledgedReceipts(user, loan), loan.number)
      return setStatus(loan, 'REFUSED', '借款用途不符合本产品要求')
    }
    setStatus(loan, 'SECONDAUDITING')
    scheduleStep('SECONDAUDITING', () => {
      const signer = String(loan.form.customerName ?? '')
      loan.replyCapital = loan.capital
      const pledgedGrain = listPledgedReceipts(user, loan)
      loan.contracts = [
        createContract(loan, '借款合同', signer, writeLoanTerms(loan, `用于${loan.purpose}`), 'TO_BE_SIGNED'),
        ...(pledgedGrain.length ? [createContract(loan, '质押合同', signer, writePledgeTerms(loan, pledgedGrain), 'TO_BE_SIGNED')] : []),
      ]
      setStatus(loan, 'NEEDSIGN')
      awaitSignature(user, loan, () => {
        if (loan.status !== 'NEEDSIGN') return
        signContracts(loan)
        setStatus(loan, 'EFFECTIVE')
        scheduleStep('EFFECTIVE', () => payOut(loan, getDateFromToday(), getStorageCompanyAccount(user, loan)))
      })
    })
  })
}

/** Simulates a customer who repays the loan at the bank: first half of the debt, then the rest. */
export function scheduleRepayment(user: User, loan: FinanceLoan): void {
  if (!isPaidOut(loan) || loan.hasScheduledRepayments) return
  loan.hasScheduledRepayments = true
  schedule(user, 300, () => {
    repay(user, loan, Math.round(calculateOwedCapital(loan) / 2))
    schedule(user, 90, () => repay(user, loan, calculateRemainingDebt(loan)))
  })
}

/** Loans for buying grain are paid to the storage company. Returns its account number, or undefined for other loans. */
const getStorageCompanyAccount = (user: User, loan: FinanceLoan) =>
  loan.product.productType === 'AGENCY_PROCUREMENT'
    ? getBankAccount(listPledgedReceipts(user, loan)[0]?.site.platformId)?.accountNumber
    : undefined

export function payOut(loan: FinanceLoan, paidOutOn: string, sellerAccount?: string): void {
  const {
    accountPayee = '',
    trusteeAccount,
    customerName = '',
  } = loan.form as { accountPayee?: string; trusteeAccount?: string; customerName?: string }
  loan.replyCapital ??= loan.capital
  if (!loan.contracts.length)
    loan.contracts = [
      createContract(loan, '借款合同', customerName, writeLoanTerms(loan, `用于${loan.purpose}`), 'SIGNATURE_COMPLETED', paidOutOn),
    ]
  loan.payouts = [{ loanAmount: loan.replyCapital, loanDate: paidOutOn, accountNo: sellerAccount || trusteeAccount || accountPayee }]
  const dueDate = new Date(`${paidOutOn}T12:00:00`)
  dueDate.setMonth(dueDate.getMonth() + loan.months)
  // If the month has no such day, the loan is due on its last day.
  if (dueDate.getDate() !== Number(paidOutOn.slice(8))) dueDate.setDate(0)
  Object.assign(loan, { paidOutOn, dueOn: getDateFromToday(Math.round((dueDate.getTime() - Date.now()) / 86_400_000)) })
  setStatus(loan, getRepaymentStatus(loan), undefined, paidOutOn === getDateFromToday() ? getTimestamp() : `${paidOutOn} 10:24:00`)
}

function releaseCollateral(loan: FinanceLoan, receipts: Receipt[], at?: string): void {
  loan.returnedReceipts.push(...receipts.map((receipt) => ({ ...receipt })))
  releaseReceipts(receipts, loan.number, at)
}

/** Records a repayment, which pays the interest first and then the capital. The last repayment releases the pledged grain. */
export function repay(user: User, loan: FinanceLoan, amount: number, at = getTimestamp()): void {
  if (!isPaidOut(loan) || !(amount > 0)) return
  const paidInterest = add(0, ...loan.repayments.map(({ repaymentInterest }) => repaymentInterest))
  const interest = Math.min(amount, Math.max(0, sub(calculateTotalInterest(loan, at.slice(0, 10)), paidInterest)))
  const capital = Math.min(sub(amount, interest), calculateOwedCapital(loan))
  const remainingCapital = sub(calculateOwedCapital(loan), capital)
  loan.repayments.push({
    repaymentDate: at.slice(0, 10),
    serialNo: createDocumentNumber('HK'),
    repaymentTotal: add(interest, capital),
    repaymentCapital: capital,
    repaymentInterest: interest,
    repaymentRemain: remainingCapital,
  })
  setStatus(loan, getRepaymentStatus(loan), undefined, at)
  if (!remainingCapital && !loan.keepsPledge) releaseCollateral(loan, listPledgedReceipts(user, loan), at)
}

/** Repays loans with the money from sold grain, in the order of their due dates. Returns how much of the money that took. */
export function repayLoans(user: User, { loans }: FinanceRecords, money: number): number {
  let remainingMoney = money
  for (const loan of loans.filter(isPaidOut).sort((first, second) => first.dueOn!.localeCompare(second.dueOn!))) {
    const amount = Math.min(remainingMoney, calculateRemainingDebt(loan))
    repay(user, loan, amount)
    remainingMoney = sub(remainingMoney, amount)
  }
  return sub(money, remainingMoney)
}

// ---- collateral ----

/** Releases pledged receipts if the remaining ones are enough collateral for the debt. */
export function releasePledge(user: User, loan: FinanceLoan, ids: string[]): string | undefined {
  const pledged = listPledgedReceipts(user, loan)
  const releasedReceipts = pledged.filter(({ id }) => ids.includes(id))
  if (!releasedReceipts.length || releasedReceipts.length < ids.length) return '所选仓单不在本笔借款的质押中'
  const remainingValue = sub(calculateTotalValue(pledged), ...releasedReceipts.map(calculateReceiptValue))
  // The remaining grain must cover the debt without its interest.
  if (div(mul(remainingValue, loan.product.pledgeRate ?? 0), 100) < sub(calculateRemainingDebt(loan), calculateTotalInterest(loan)))
    return '剩余质押物价值不足，不能解押所选仓单'
  releaseCollateral(loan, releasedReceipts)
  return undefined
}

export function addPledge(user: User, records: FinanceRecords, loan: FinanceLoan, ids: string[]): string | undefined {
  const receipts = findOwnReceipts(user, records, ids)
  if (!calculateMissingCollateralValue(user, loan)) return '质押物价值充足，不需要增补'
  return reserveReceipts(receipts, 'pledge', loan.number)
}
