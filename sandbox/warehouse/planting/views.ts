// Converts planting loans to the format of the finance platform's responses.
import type { PlantingApplication, PlantingLoan as PlantingLoanRecord, PlantingProduct } from '@/api/plantingLoan'
import { add, sub } from '@/utils/decimal'
import { getDateFromToday } from '../../core'
import { isPaidOut, calculateTotalInterest, calculateOwedCapital, calculateRemainingDebt } from '../finance/records'
import { toContractRow } from '../finance/views'
import type { PlantingOffer } from './products'
import { endedStatuses } from './steps'
import type { PlantingLoan } from './steps'

/**
 * Derives product cards, application rows and loan details from the stored loan on each call, and
 * keeps no state of its own. Amounts come from the finance record helpers, while texts come from
 * the two status tables. Both audit stages share one text, and so do REFUSED and GIVEUP, so only
 * the status code tells them apart.
 */
const statusNames: Record<string, string | undefined> = {
  SUPPLEMENT: '待补录',
  FIRSTAUDITING: '待审核',
  SECONDAUDITING: '待审核',
  LOANSIGN: '待借款签约',
  GUARANTEESIGN: '待担保签约',
  GUARANTEEPAY: '待担保支付',
  DISTRIBUTION: '放款中',
  SUCCESS: '待还款',
  OVERDUE: '已逾期',
  CLOSEOFF: '已结清',
  REFUSED: '借款失败',
  GIVEUP: '借款失败',
}

/**
 * An open loan whose status is missing here, such as DISTRIBUTION, gets '查看进度' in `toProductCard`.
 */
const buttonNames: Record<string, string | undefined> = {
  LOANSIGN: '去签约',
  GUARANTEESIGN: '去签约',
  GUARANTEEPAY: '去支付',
  OVERDUE: '去还款',
  SUCCESS: '去还款',
}

/**
 * Positive if `to` is the later day. Rounding keeps the result a whole number, and a date that
 * can't be parsed gives NaN.
 */
const countDaysBetween = (from: string, to: string) => Math.round((Date.parse(to) - Date.parse(from)) / 86_400_000)

/** Days until the loan is due. Null if it is more than 10 days. */
export function countDaysUntilDue({ status, dueOn }: PlantingLoan): number | null {
  // NaN means no countdown: any comparison with it is false, so the next line returns null for
  // every status except SUCCESS. A due date in the past would give a negative number, not null.
  const days = status === 'SUCCESS' ? countDaysBetween(getDateFromToday(), dueOn!) : NaN
  return days <= 10 ? days : null
}
/**
 * Counts from the due date to today, the reverse of the countdown above, so that days overdue are
 * positive.
 */
const countOverdueDays = ({ status, dueOn }: PlantingLoan) => (status === 'OVERDUE' ? countDaysBetween(dueOn!, getDateFromToday()) : 0)

/**
 * Reads only `product`, `isGranted`, `id` and `creditId`, which is why `toProductCard` can pass a
 * partial object. `entFlag` is the text 'true' or 'false', not a boolean.
 */
const toCommonFields = ({ product, ...loan }: PlantingLoan) => ({
  productId: product.productId,
  productName: product.productName,
  loanId: loan.isGranted ? loan.id : '',
  creditId: loan.creditId,
  entName: product.funderName,
  guaranteeType: product.guaranteeType,
  entFlag: String(!product.isHandledByLender),
})

/** The card of a loan product, with the customer's latest loan of this kind. */
export function toProductCard(product: PlantingOffer, loan?: PlantingLoan): PlantingProduct {
  const { minInterestRate, maxInterestRate, loanPeriod } = product
  // An ended loan doesn't block a new application. With a REFUSED loan of 50,000 on offer 8002,
  // the card shows button type '1', '再次申请' and the product's limit of 200,000, while `planArea`
  // and `dataStatus` still come from the old loan.
  const isOpen = !!loan && !endedStatuses.includes(loan.status)
  return {
    ...toCommonFields(loan ?? ({ product, isGranted: false, creditId: '' } as PlantingLoan)),
    buttonType: !isOpen ? '1' : isPaidOut(loan) ? '4' : '2',
    buttonName: !loan ? '立即申请' : isOpen ? (buttonNames[loan.status] ?? '查看进度') : '再次申请',
    creditAmount: isOpen ? loan.capital : product.maxLoanAmount,
    loanPeriod: isOpen ? loan.months : loanPeriod,
    minInterestRate,
    maxInterestRate,
    planArea: loan?.planArea ?? 0,
    replyCapital: loan?.replyCapital ?? 0,
    replyInterestRate: loan?.rate ?? 0,
    expireDate: loan?.dueOn ?? '',
    remainTotal: loan && isPaidOut(loan) ? calculateRemainingDebt(loan) : 0,
    dataStatus: loan?.status ?? '',
    agreementUrl: product.agreementUrl ?? '',
  }
}

export function toApplication(loan: PlantingLoan): PlantingApplication {
  // The leading 0 makes the sum 0 for a loan without repayments.
  const sumRepaid = (key: 'repaymentTotal' | 'repaymentCapital' | 'repaymentInterest') =>
    add(0, ...loan.repayments.map((repayment) => repayment[key]))
  const remainTotal = isPaidOut(loan) ? calculateRemainingDebt(loan) : 0
  return {
    ...toCommonFields(loan),
    auditStatus: loan.status,
    auditName: statusNames[loan.status] ?? '',
    dataStatus: loan.status,
    applyDate: loan.appliedAt.slice(0, 10),
    applyAmount: loan.capital,
    replyCapital: loan.replyCapital ?? 0,
    replyInterestRate: loan.rate,
    replyInterest: calculateTotalInterest(loan),
    loanDate: loan.paidOutOn ?? '',
    remainTotal,
    remainAmount: calculateOwedCapital(loan),
    remainInterest: sub(remainTotal, calculateOwedCapital(loan)),
    repayTotal: sumRepaid('repaymentTotal'),
    repayAmount: sumRepaid('repaymentCapital'),
    repayInterest: sumRepaid('repaymentInterest'),
    dueDay: countDaysUntilDue(loan),
    overdueDay: countOverdueDays(loan),
  }
}

/**
 * NaN marks the granted amount and its interest as not yet known, whereas `toApplication` uses 0
 * for a missing granted amount. JSON turns NaN into null.
 */
export function toLoanDetail(loan: PlantingLoan): PlantingLoanRecord {
  const { product } = loan
  // The audit list has at most one entry, because a loan keeps a single review comment.
  return {
    productName: product.productName,
    creditApplyDate: loan.appliedAt.slice(0, 10),
    capital: loan.capital,
    replyCapital: loan.replyCapital ?? NaN,
    interestRate: loan.rate,
    replyInterestRate: loan.rate,
    loanLife: loan.months,
    replyInterest: loan.isGranted ? calculateTotalInterest(loan) : NaN,
    pastDueRate: product.pastDueRate!,
    repaymentTypeDesc: product.repaymentTypeDesc!,
    funderName: product.funderName,
    loanPurpose: loan.purpose,
    lastModifiedTime: loan.changedAt,
    loanDate: loan.paidOutOn ?? '',
    accountPayee: String(loan.form.accountPayee ?? ''),
    expireDate: loan.dueOn ?? '',
    soonExpireDay: countDaysUntilDue(loan),
    overdueDay: countOverdueDays(loan),
    bizContractList: loan.contracts.map(toContractRow),
    finRepaymentRegisterList: loan.repayments,
    finLoanAuditList: loan.reviewComment ? [{ auditIdea: loan.reviewComment }] : [],
  }
}
