// What a finance product is, as its cards and the form for its credit say it.
import type { FinanceProduct } from '@/api/finance'
import type { CardLine } from '@/components/CardItems.vue'
import { date, formatAmount } from '@/utils/format'

/** What stands in the platform's introductions and in the list of products. */
export const productNames: Record<string, string | undefined> = {
  PLANTING_LOAN: '种植贷',
  DYNAMIC_PLEDGE: '动态库存质押',
  WAREHOSEE_RECEIP: '仓单质押',
}

export const months = (value?: number): string => (value ? `${value}个月` : '--')

export const interestRange = (product: FinanceProduct): string =>
  `${product.minLoanRate ?? product.minInterestRate ?? '--'}%~${product.maxLoanRate ?? product.maxInterestRate ?? '--'}%`

export const overdueRange = ({ pastDueRateMin, pastDueRate }: FinanceProduct): string =>
  `${pastDueRateMin ? `${pastDueRateMin}%~` : ''}${pastDueRate || '--'}%`

/** In large type it breaks between the two. */
export const amountRange = ({ minLoanAmount, maxLoanAmount }: FinanceProduct): string =>
  `${formatAmount(minLoanAmount)}~\u200b${formatAmount(maxLoanAmount)}`

/** Of a product without a credit line so far. Planting loans stand on no grain. */
export function termsOf(product: FinanceProduct): CardLine[] {
  const onGrain = product.productType !== 'PLANTING_LOAN'
  return [
    { name: '资方', value: product.funderName || '--' },
    { name: '最大期限', value: months(product.loanPeriod) },
    { name: '年化利率', value: interestRange(product), bold: true },
    ...(onGrain ? [{ name: '还款方式', value: product.repaymentTypeDesc }] : []),
    { name: '担保方式', value: product.guaranteeTypeDesc },
    ...(onGrain
      ? [
          { name: '质押率', value: `${product.pledgeRate ?? '--'}%` },
          { name: '可用额度', value: '选择质押的仓单质物价值' },
        ]
      : []),
  ]
}

/** The share of a credit line that is still there, from 0 to 1. */
export function shareLeft({ canLoanAmount, passCreditLimit }: FinanceProduct): number {
  const share = Number(canLoanAmount) / Number(passCreditLimit)
  return Number.isFinite(share) ? Math.min(1, Math.max(0, Math.round(share * 100) / 100)) : 0
}

export type ProductCardKind = 'offer' | 'untouched' | 'used'

/** An offer, a credit line that nothing was drawn on, or one of which a part is in use. Figures may come as texts. */
export function cardOf({ hasCredit, creditType, canLoanAmount, passCreditLimit }: FinanceProduct): ProductCardKind {
  if (Number(hasCredit) === 1 || String(creditType) === '0') return 'offer'
  return Number(canLoanAmount ?? 0) === Number(passCreditLimit ?? 0) ? 'untouched' : 'used'
}

export const creditEnd = ({ creditEndDate }: FinanceProduct): string => date(creditEndDate) || '--'
