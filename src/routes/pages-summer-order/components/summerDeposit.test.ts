/*
 * Checks the deposit, which is quantity times price times the rate of the grain: 110 × 4910.5 ×
 * 0.07 gives 37810.85. Missing input gives undefined.
 */
import { expect, test } from 'vitest'
import { getRate, calculateDeposit } from './summerDeposit'

const rates = { corn: 0.1, bean: 0.07 }

test.each([
  ['玉米', '200', '2350', 47000],
  ['黄大豆', '110', '4910.5', 37810.85],
  ['玉米', undefined, '2350', undefined],
  ['玉米', '200', undefined, undefined],
])('%s, %s tonnes at %s yuan: the deposit is %s yuan', (grain, quantity, price, deposit) => {
  expect(calculateDeposit(quantity, price, getRate(rates, grain))).toBe(deposit)
})

test('the deposit is unknown, not zero, if its rate is missing', () => {
  expect(calculateDeposit('200', '2350', getRate({ bean: 0.1 }, '玉米'))).toBeUndefined()
})
