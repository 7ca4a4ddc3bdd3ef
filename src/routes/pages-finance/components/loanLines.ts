// Amounts and terms of loans and credit lines, as lines of a card.
import type { ApplicationRecord, Loan, LoanDetail } from '@/api/finance'
import type { CardLine } from '@/components/CardItems.vue'
import { add, sumIfAllKnown } from '@/utils/decimal'
import { date, formatYuan } from '@/utils/format'
import { formatTerm } from '../plantingLoan/components/planting'
import { isBeforePayout } from './states'

/** Returns the amount repaid on a closed loan, in yuan. For loans taken in the app, the backend sends it as `remainNeedPay`. */
export const getClosedLoanRepayment = ({ isOnlineProduct, remainNeedPay, repaymentTotalAmount }: Loan) =>
  (Number(isOnlineProduct ?? 1) && Number(remainNeedPay)) || repaymentTotalAmount

/** Describes the collateral of a loan, with tonnes and value. Returns an empty text if the loan has none. */
function describePledge({ productType, warehouseReceiptList: receipts }: Pick<LoanDetail, 'productType' | 'warehouseReceiptList'>): string {
  if (!receipts?.length) return ''
  const tonnes = add(0, ...receipts.map(({ amount }) => amount))
  const value = sumIfAllKnown(receipts.map(({ actualEstimateValue }) => actualEstimateValue))
  return `${receipts.length}${productType === 'GRAINA_TRANSPORT' ? '份合同' : '张仓单'}，${tonnes}吨，估值${formatYuan(value)}`
}

const removeEmptyLines = (lines: (CardLine | false)[]) => lines.filter((line): line is CardLine => !!line && !!line.value)

/** Returns the terms to which the customer agrees by signing the loan contract. */
export function getLoanTerms(loan: LoanDetail): CardLine[] {
  const { replyCapital, capital, replyInterestRate, loanLife, replyInterest, interest, expireDate } = loan
  return removeEmptyLines([
    { name: '产品', value: loan.productName },
    { name: '资方', value: loan.funderName },
    { name: '借款金额', value: formatYuan(Number(replyCapital) || capital), bold: true },
    !!Number(replyInterestRate) && { name: '借款利率(年化)', value: `${replyInterestRate}%`, bold: true },
    !!loanLife && { name: '借款期限', value: isBeforePayout(loan) ? formatTerm(loanLife) : `${loanLife}个月` },
    !!expireDate && { name: '到期日', value: date(expireDate) },
    { name: '预计利息', value: formatYuan(Number(replyInterest) || interest) },
    { name: '质物', value: describePledge(loan) },
  ])
}

export const getCreditTerms = ({ productName, funderName, replyAmount, applyNo }: ApplicationRecord): CardLine[] =>
  removeEmptyLines([
    { name: '产品', value: productName },
    { name: '资方', value: funderName },
    !!Number(replyAmount) && { name: '授信额度', value: formatYuan(replyAmount), bold: true },
    { name: '申请编号', value: applyNo },
  ])
