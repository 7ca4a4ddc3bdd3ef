import { sub } from './decimal'
import type { Operand } from './decimal'
import { hasValue } from './hasValue'

/**
 * What pricing at `target` brings, yuan per tonne: the rise over the base price, less the cost of the right to price.
 * Below the base price only the cost is lost. Nothing while one of the prices isn't known.
 */
export function pricingProfit(target: Operand, basePrice: Operand, cost: Operand): number | undefined {
  if ([target, basePrice].some((price) => !hasValue(price))) return undefined
  return Number(target) < Number(basePrice) ? sub(0, cost) : sub(target, basePrice, cost)
}
