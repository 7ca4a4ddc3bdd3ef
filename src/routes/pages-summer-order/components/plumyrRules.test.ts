/*
 * Checks the messages for a typed base price and quantity, where an empty text means that the
 * input is accepted.
 */
import { expect, it } from 'vitest'
import { countTip, priceTip } from './plumyrRules'

it.each([
  ['', ''],
  ['2300', ''],
  ['2300.00', ''],
  ['2300.', ''],
  ['2300.5', '基准价需为正整数'],
  ['0', '基准价需为正整数'],
  ['-2300', '基准价需为正整数'],
  ['23oo', '基准价需为正整数'],
])('checks the base price "%s": "%s"', (typed, tip) => {
  expect(priceTip(typed)).toBe(tip)
})

const range = '最大吨数可买200吨，最小吨数可买50吨'

// The multiple of 10 is checked before the range, so 205 gets that message although it also
// exceeds 200. If the maximum is zero or below the minimum, only the maximum is named. Without
// limits any multiple of 10 passes.
it.each<[quantity: string, limits: object | undefined, tip: string]>([
  ['', { limitMin: 50, limitMax: 200 }, ''],
  ['50', { limitMin: 50, limitMax: 200 }, ''],
  ['200', { limitMin: 50, limitMax: 200 }, ''],
  ['40', { limitMin: 50, limitMax: 200 }, range],
  ['0', { limitMin: 50, limitMax: 200 }, range],
  ['210', { limitMin: 50, limitMax: 200 }, range],
  ['205', { limitMin: 50, limitMax: 200 }, 'Plumyr数量需为10的整数倍'],
  ['2oo', { limitMin: 50, limitMax: 200 }, 'Plumyr数量需为10的整数倍'],
  ['10', { limitMin: 0, limitMax: 0 }, '最大吨数可买0吨'],
  ['10', { limitMin: 50, limitMax: 30 }, '最大吨数可买30吨'],
  ['990', undefined, ''],
])('checks a quantity of %s tonnes with the limits %o: "%s"', (quantity, limits, tip) => {
  expect(countTip(quantity, limits)).toBe(tip)
})
