/*
 * Checks the figures and input rules of a simulated order without any request. The cases cover a
 * gain, a loss limited to the cost, and inputs that are still missing, for which "--" must appear
 * instead of a number.
 */
import { expect, it } from 'vitest'
import { checkSignCount, endDays, estimateResult } from './mockOrder'

const order = { basePrice: 2200, marginPerTon: 2, settlementPrice: 2, quantity: 10 }

// For 2250: 2250 - 2200 - 2 = 48 per tonne, 2 + 48 / 1000 = 2.048 per kilogram, and 2.048 * 10 *
// 1000 = 20,480 in total. A missing input blanks only the figures that depend on it.
it.each([
  ['above the base price', {}, '2250', ['+48.00', '2.0480', '+20,480.00', 'gain']],
  ['at the base price', {}, '2200', ['-2.00', '1.9980', '+19,980.00', 'loss']],
  ['below the base price, which loses only the cost', {}, '2100', ['-2.00', '1.9980', '+19,980.00', 'loss']],
  ['that just covers the cost', {}, '2202', ['+0.00', '2.0000', '+20,000.00', 'gain']],
  ['with a decimal cost', { marginPerTon: 36.6, quantity: 30 }, '2337', ['+100.40', '2.1004', '+63,012.00', 'gain']],
  ['with no cost', { marginPerTon: undefined }, '2250', ['+50.00', '2.0500', '+20,500.00', 'gain']],
  ['that is not typed yet', {}, '', ['--', '--', '--', '']],
  ['of zero', {}, '0', ['--', '--', '--', '']],
  ['without a base price', { basePrice: undefined }, '2250', ['--', '--', '--', '']],
  ['without a settlement price', { settlementPrice: undefined }, '2250', ['+48.00', '--', '--', 'gain']],
  ['without a quantity', { quantity: undefined }, '2250', ['+48.00', '2.0480', '--', 'gain']],
])('estimates the result of a price %s', (_case, fields, price, figures) => {
  // Object.values relies on the order of the fields in the returned object, so reordering them
  // there breaks these cases.
  expect(Object.values(estimateResult({ ...order, ...fields }, price))).toEqual(figures)
})

// "." becomes NaN, whose remainder is never 0, so it is rejected.
it.each([
  ['15', false],
  ['12.5', false],
  ['.', false],
  ['20', true],
  ['0', true],
  ['', true],
])('checks the quantity "%s"', (typed, isValid) => {
  expect(checkSignCount(typed)).toBe(isValid ? '' : '签约数量需为10的整数倍')
})

// The clock stands at 1 March 2031, since months count from 0. An unreadable date gives NaN, which
// ends as 0.
it.each([
  ['2031-03-02 12:00:00', 2],
  ['2031-03-01 00:00:01', 1],
  ['2031-02-20', 0],
  ['soon', 0],
  [undefined, 0],
])('counts the remaining days until %s', (endDate, days) => {
  expect(endDays(endDate, new Date(2031, 2, 1).getTime())).toBe(days)
})
