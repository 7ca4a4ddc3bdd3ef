/*
 * Compares results of the decimal functions with exact numbers, above all for missing and empty
 * values.
 */
import { expect, test } from 'vitest'
import { add, cut, div, mul, sub, sum } from './decimal'

// An empty text counts as 0, whereas null is missing: `mul('', 3)` is 0, but `mul(2860, null)` is
// undefined. As a divisor, null is skipped and an empty text gives 0.
test.each([
  [add(0.1, 0.2), 0.3],
  [add('1.5', null, 2), 3.5],
  [add('', 1), 1],
  [add(null, undefined), 0],
  [add(), 0],
  [sum([0.1, '0.2']), 0.3],
  [sum([1, undefined]), undefined],
  [sum([]), 0],
  [sub(1, 0.9), 0.1],
  [sub(10, 3, null, '2.5'), 4.5],
  [sub(null), 0],
  [sub(), undefined],
  [mul(0.1, 3), 0.3],
  [mul(undefined, 2860), undefined],
  [mul(2860, null), undefined],
  [sub(undefined, 5), undefined],
  [sub(null, 5), undefined],
  [div(mul(undefined, 2860), 100), undefined],
  [div(null, 100), undefined],
  [mul('', 3), 0],
  [div(1, 3), 1 / 3],
  [div(0.0000000001, 3), 0.0000000001 / 3],
  [div(5, null), 5],
  [div(5, 0), 0],
  [div(5, '0'), 0],
  [div(5, ''), 0],
  [div('', 5), 0],
  [div(), 0],
  [cut(26.777, 2), 26.77],
  [cut(187.65, 2), 187.65],
  [cut(Infinity, 2), Infinity],
  [cut(undefined, 2), undefined],
])('%d is %d', (result, expected) => {
  // `toBe` allows no tolerance, so 0.30000000000000004 would fail.
  expect(result).toBe(expected)
})
