// A loan in figures: how much, at what rate, until when, on which grain.
import type { LoanDetail } from '@/api/finance'
import type { CardLine } from '@/components/CardItems.vue'
import { add } from '@/utils/decimal'
import { date, FormatNumberNo } from '@/utils/format'

export const yuan = (value?: number | null): string => `￥\u00a0${FormatNumberNo(value)}`

/** What secures it, in tonnes and yuan. Empty without grain. */
export function pledgeText({ warehouseReceiptList: receipts }: Pick<LoanDetail, 'warehouseReceiptList'>): string {
  if (!receipts?.length) return ''
  const tonnes = add(0, ...receipts.map(({ amount }) => amount))
  const value = add(0, ...receipts.map(({ actualEstimateValue }) => actualEstimateValue))
  return `${receipts.length}张仓单，${tonnes}吨，估值${yuan(value)}`
}

/** What the customer is bound to by signing. What isn't known yet has no line. */
export function termsToSign(loan: LoanDetail): CardLine[] {
  const { replyCapital, capital, replyInterestRate, loanLife, replyInterest, interest, expireDate } = loan
  const lines: (CardLine | false)[] = [
    { name: '借款金额', value: yuan(replyCapital || capital), bold: true },
    !!replyInterestRate && { name: '借款利率(年化)', value: `${replyInterestRate}%`, bold: true },
    !!loanLife && { name: '借款期限', value: `${loanLife}个月` },
    !!expireDate && { name: '到期日', value: date(expireDate) },
    { name: '预计利息', value: yuan(replyInterest || interest) },
    { name: '质物', value: pledgeText(loan) },
  ]
  return lines.filter((line) => !!line && !!line.value) as CardLine[]
}
