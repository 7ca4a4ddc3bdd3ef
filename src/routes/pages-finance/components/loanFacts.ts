// A loan in figures: how much, at what rate, until when, on which grain.
import type { ApplicationRecord, Loan, LoanDetail } from '@/api/finance'
import type { CardLine } from '@/components/CardItems.vue'
import { add, sumIfAllKnown } from '@/utils/decimal'
import { date, formatYuan } from '@/utils/format'
import { termText } from '../plantingLoan/components/planting'
import { isUnderWay } from './states'

/** Of a settled loan. Those handled in the app have it where others say what is still owed. */
export const repaidOf = ({ isOnlineProduct, remainNeedPay, repaymentTotalAmount }: Loan) =>
  (Number(isOnlineProduct ?? 1) && Number(remainNeedPay)) || repaymentTotalAmount

/** What secures it, in tonnes and yuan. Empty without grain. */
function pledgeText({ productType, warehouseReceiptList: receipts }: Pick<LoanDetail, 'productType' | 'warehouseReceiptList'>): string {
  if (!receipts?.length) return ''
  const tonnes = add(0, ...receipts.map(({ amount }) => amount))
  const value = sumIfAllKnown(receipts.map(({ actualEstimateValue }) => actualEstimateValue))
  return `${receipts.length}${productType === 'GRAINA_TRANSPORT' ? '份合同' : '张仓单'}，${tonnes}吨，估值${formatYuan(value)}`
}

/** What isn't known yet has no line. */
const known = (lines: (CardLine | false)[]) => lines.filter((line): line is CardLine => !!line && !!line.value)

/** What the customer has applied for, and is bound to by signing. */
export function termsToSign(loan: LoanDetail): CardLine[] {
  const { replyCapital, capital, replyInterestRate, loanLife, replyInterest, interest, expireDate } = loan
  return known([
    { name: '产品', value: loan.productName },
    { name: '资方', value: loan.funderName },
    { name: '借款金额', value: formatYuan(Number(replyCapital) || capital), bold: true },
    !!Number(replyInterestRate) && { name: '借款利率(年化)', value: `${replyInterestRate}%`, bold: true },
    !!loanLife && { name: '借款期限', value: isUnderWay(loan) ? termText(loanLife) : `${loanLife}个月` },
    !!expireDate && { name: '到期日', value: date(expireDate) },
    { name: '预计利息', value: formatYuan(Number(replyInterest) || interest) },
    { name: '质物', value: pledgeText(loan) },
  ])
}

export const creditLines = ({ productName, funderName, replyAmount, applyNo }: ApplicationRecord): CardLine[] =>
  known([
    { name: '产品', value: productName },
    { name: '资方', value: funderName },
    !!Number(replyAmount) && { name: '授信额度', value: formatYuan(replyAmount), bold: true },
    { name: '申请编号', value: applyNo },
  ])
