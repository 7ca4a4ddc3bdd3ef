import { expect, test } from 'vitest'
import { rateOf, summerDeposit } from './summerDeposit'

const rates = { corn: 0.1, bean: 0.07 }

test.each([
  ['玉米', '200', '2350', 47000],
  ['黄大豆', '110', '4910.5', 37810.85],
  ['玉米', undefined, '2350', undefined],
  ['玉米', '200', undefined, undefined],
])('%s, %s t at %s yuan: %s yuan in advance', (grain, quantity, price, deposit) => {
  expect(summerDeposit(quantity, price, rateOf(rates, grain))).toBe(deposit)
})

test('a share that is missing is not told as nothing to pay', () => {
  expect(summerDeposit('200', '2350', rateOf({ bean: 0.1 }, '玉米'))).toBeUndefined()
})
