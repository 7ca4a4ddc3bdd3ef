// Calculates how the margin of a price protection is paid: first from the gains of price locks, then from the margin balance.
import type { Quote } from '@/api/kestrova'
import { add, div, mul, sub } from '@/utils/decimal'

export interface MarginRules {
  /** Percentage of the margin that must be available at once. */
  depositPercent: number
  /** Highest amount in yuan that may be paid later. */
  depositMax: number
  /** Number of hours within which the user must pay the rest. */
  breachTime: number
}

export interface MarginPayment {
  /** Yuan covered by the gains of price locks (`deductionAmount`), paid from the balance (`useAmount`), and still to pay (`supplePayment`). */
  deductionAmount: number
  useAmount: number
  supplePayment: number
  /** 0: enough money is available. 1: too little money to subscribe. 2: the user may pay the rest later. */
  applyTipType: 0 | 1 | 2
  /** Whether the balance is empty. If so, the user must first pay money into it, even if the gains of price locks cover the margin. */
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
  const minAvailable = div(mul(total, rules.depositPercent), 100)
  const isTooLittle = availableAmount < minAvailable || missingAmount > rules.depositMax
  return {
    deductionAmount,
    useAmount,
    supplePayment: sub(total, deductionAmount, useAmount),
    applyTipType: missingAmount <= 0 ? (availableAmount < minAvailable ? 1 : 0) : isTooLittle ? 1 : 2,
  }
}
