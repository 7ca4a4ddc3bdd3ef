// How the margin of a quote is paid: first from what locked prices have brought, then from what was paid in before.
import type { Quote } from '@/api/kestrova'
import { add, div, mul, sub } from '@/utils/decimal'

export interface MarginRules {
  /** The least that has to be there already, percent. */
  deposit: number
  /** The most that may be paid afterwards, yuan. */
  depositMax: number
  /** Hours in which that has to be paid. */
  breachTime: number
}

export interface MarginCover {
  /** Yuan, all three. */
  deductionAmount: number
  useAmount: number
  supplePayment: number
  /** 0 all is there, 1 too little to subscribe, 2 the rest may be paid afterwards. */
  applyTipType: 0 | 1 | 2
  /** Nothing can be subscribed before something was paid in, however the margin is covered. */
  payFirst?: boolean
}

export const canSubscribe = ({ applyTipType, payFirst }: MarginCover): boolean => applyTipType !== 1 && !payFirst

type Cost = Pick<Quote, 'marginTotalAmount' | 'availableSpreads' | 'marginAvailableAmount'>

export function marginCover({ marginTotalAmount: total, availableSpreads, marginAvailableAmount }: Cost, rules: MarginRules): MarginCover {
  const spreads = Number(availableSpreads) || 0
  const balance = Number(marginAvailableAmount) || 0
  const deductionAmount = Math.max(0, Math.min(total, spreads))
  const useAmount = Math.min(sub(total, deductionAmount), balance)
  const have = add(balance, spreads)
  const missing = sub(total, have)
  const least = div(mul(total, rules.deposit), 100)
  const tooLittle = have < least || missing > rules.depositMax
  return {
    deductionAmount,
    useAmount,
    supplePayment: sub(total, deductionAmount, useAmount),
    applyTipType: missing <= 0 ? (have < least ? 1 : 0) : tooLittle ? 1 : 2,
  }
}
