import { sub } from './decimal'
import type { Numeric } from './decimal'
import { hasValue } from './hasValue'

/**
 * Returns the profit of pricing at `target`, in yuan per tonne: its difference to the base price, minus the cost of the pricing right.
 * Below the base price, the loss is only that cost. Returns undefined while a price is unknown.
 */
export function pricingProfit(target: Numeric, basePrice: Numeric, cost: Numeric): number | undefined {
  if ([target, basePrice].some((price) => !hasValue(price))) return undefined
  return Number(target) < Number(basePrice) ? sub(0, cost) : sub(target, basePrice, cost)
}
