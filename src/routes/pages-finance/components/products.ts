// Names and terms of finance products (credit lines and loans) as texts.
import type { FinanceProduct } from '@/api/finance'
import type { CardLine } from '@/components/CardItems.vue'
import { date, formatAmount } from '@/utils/format'

export const productNames: Record<string, string | undefined> = {
  PLANTING_LOAN: '种植贷',
  DYNAMIC_PLEDGE: '动态库存质押',
  WAREHOSEE_RECEIP: '仓单质押',
}

export const formatMonths = (value?: number): string => (value ? `${value}个月` : '--')

export const formatInterestRange = (product: FinanceProduct): string =>
  `${product.minLoanRate ?? product.minInterestRate ?? '--'}%~${product.maxLoanRate ?? product.maxInterestRate ?? '--'}%`

export const formatOverdueRange = ({ pastDueRateMin, pastDueRate }: FinanceProduct): string =>
  `${pastDueRateMin ? `${pastDueRateMin}%~` : ''}${pastDueRate || '--'}%`

/** The zero-width space allows a line break between the two amounts. */
export const formatAmountRange = ({ minLoanAmount, maxLoanAmount }: FinanceProduct): string =>
  `${formatAmount(minLoanAmount)}~\u200b${formatAmount(maxLoanAmount)}`

/** Returns the terms of a product for which the customer has no credit line yet. */
export function getOfferTerms(product: FinanceProduct): CardLine[] {
  const isSecuredByGrain = product.productType !== 'PLANTING_LOAN'
  return [
    { name: '资方', value: product.funderName || '--' },
    { name: '最大期限', value: formatMonths(product.loanPeriod) },
    { name: '年化利率', value: formatInterestRange(product), bold: true },
    ...(isSecuredByGrain ? [{ name: '还款方式', value: product.repaymentTypeDesc }] : []),
    { name: '担保方式', value: product.guaranteeTypeDesc },
    ...(isSecuredByGrain
      ? [
          { name: '质押率', value: `${product.pledgeRate ?? '--'}%` },
          { name: '可用额度', value: '选择质押的仓单质物价值' },
        ]
      : []),
  ]
}

/** Returns which share of a credit line is still available, from 0 to 1. */
export function getRemainingShare({ canLoanAmount, passCreditLimit }: FinanceProduct): number {
  const share = Number(canLoanAmount) / Number(passCreditLimit)
  return Number.isFinite(share) ? Math.min(1, Math.max(0, Math.round(share * 100) / 100)) : 0
}

/** "offer": the customer has no credit line. "untouched" and "used": whether the customer has borrowed on the credit line. */
export type ProductCardKind = 'offer' | 'untouched' | 'used'

export function getCardKind({ hasCredit, creditType, canLoanAmount, passCreditLimit }: FinanceProduct): ProductCardKind {
  if (Number(hasCredit) === 1 || String(creditType) === '0') return 'offer'
  return Number(canLoanAmount ?? 0) === Number(passCreditLimit ?? 0) ? 'untouched' : 'used'
}

export const formatCreditEnd = ({ creditEndDate }: FinanceProduct): string => date(creditEndDate) || '--'
