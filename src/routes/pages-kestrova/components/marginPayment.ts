// How the margin of a quote is paid: first from the gains of price locks, then from the margin balance.
import type { Quote } from '@/api/kestrova'
import { add, div, mul, sub } from '@/utils/decimal'

export interface MarginRules {
  /** Percentage of the margin that must be available at once. */
  deposit: number
  /** Highest amount that may be paid later, yuan. */
  depositMax: number
  /** Hours in which the user must pay it. */
  breachTime: number
}

export interface MarginPayment {
  /** Deducted from the gains of price locks, yuan. */
  deductionAmount: number
  useAmount: number
  supplePayment: number
  /** 0 enough money is available, 1 too little to subscribe, 2 the rest may be paid later. */
  applyTipType: 0 | 1 | 2
  /** The margin balance is empty. The user must pay in before subscribing, even if gains would pay the whole margin. */
  mustPrepay?: boolean
}

export const canSubscribe = ({ applyTipType, mustPrepay }: MarginPayment): boolean => applyTipType !== 1 && !mustPrepay

type QuoteAmounts = Pick<Quote, 'marginTotalAmount' | 'availableSpreads' | 'marginAvailableAmount'>

export function calculateMarginPayment(
  { marginTotalAmount: total, availableSpreads, marginAvailableAmount }: QuoteAmounts,
  rules: MarginRules,
): MarginPayment {
  const spreads = Number(availableSpreads) || 0
  const balance = Number(marginAvailableAmount) || 0
  const deductionAmount = Math.max(0, Math.min(total, spreads))
  const useAmount = Math.min(sub(total, deductionAmount), balance)
  const availableAmount = add(balance, spreads)
  const missingAmount = sub(total, availableAmount)
  const minAvailable = div(mul(total, rules.deposit), 100)
  const isTooLittle = availableAmount < minAvailable || missingAmount > rules.depositMax
  return {
    deductionAmount,
    useAmount,
    supplePayment: sub(total, deductionAmount, useAmount),
    applyTipType: missingAmount <= 0 ? (availableAmount < minAvailable ? 1 : 0) : isTooLittle ? 1 : 2,
  }
}
