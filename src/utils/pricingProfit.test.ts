/*
 * Checks the profit on both sides of the base price: at exactly 2100, the subtraction 2100 − 2100
 * − 50 gives the same −50 as the branch for lower prices.
 */
import { expect, it } from 'vitest'
import { pricingProfit } from './pricingProfit'

it.each([
  ['2000', 2100, 50, -50],
  ['2100', 2100, 50, -50],
  ['2200', 2100, 50, 50],
  ['2200', 2100, 33.3, 66.7],
  ['', 2100, 50, undefined],
  ['2200', undefined, 50, undefined],
])('with the target price %s, base price %s and cost %s, the profit is %s', (target, base, cost, profit) => {
  expect(pricingProfit(target, base, cost)).toBe(profit)
})
