/*
 * Pins down the warning for a typed contract quantity and the conversion from dry to wet tonnes,
 * using tables of inputs and expected results.
 */
import { expect, test } from 'vitest'
import { getQuantityWarning, toWetTonnes } from './quantity'

const stepError = (grain: string, minimum: number) => `${grain}签约数量需为10的整数倍，且不能小于${minimum}吨`
const rangeError = (grain: string, maximum: number, minimum: number) => `${grain}最多可签约${maximum}吨，最少签约数量为${minimum}吨`
const fullError = '当前签约库点已达签约上限，请联系相关服务人员'

// The rows fix the order of the checks: for corn with 100 tonnes left, 305 gives the step error,
// while 300 gives the full error because 100 is below the minimum of 200. A remainder of 150
// lowers the soybean maximum to 150; 30000 leaves corn at 10000.
test.each([
  // No depot is chosen yet.
  ['玉米', '', undefined, ''],
  ['玉米', '-20', undefined, ''],
  ['玉米', 'abc', undefined, ''],
  ['玉米', '205', undefined, stepError('玉米', 200)],
  ['玉米', '200.5', undefined, stepError('玉米', 200)],
  ['玉米', '190', undefined, rangeError('玉米', 10000, 200)],
  ['玉米', '200', undefined, ''],
  ['玉米', '10000', undefined, ''],
  ['玉米', '20000', undefined, rangeError('玉米', 10000, 200)],
  ['黄大豆', '150', undefined, ''],
  ['黄大豆', '155', undefined, stepError('黄大豆', 100)],
  // The third value is how many tonnes the chosen depot still accepts.
  ['玉米', '300', 100, fullError],
  ['玉米', '305', 100, stepError('玉米', 200)],
  ['黄大豆', '160', 150, rangeError('黄大豆', 150, 100)],
  ['玉米', '200', 200, ''],
  ['玉米', '210', 200, rangeError('玉米', 200, 200)],
  ['玉米', '20000', 30000, rangeError('玉米', 10000, 200)],
  ['玉米', '300', 0, fullError],
])('%s, %s t of at most %s t: %s', (grain, quantity, remainingTonnes, warning) => {
  expect(getQuantityWarning({ grain, quantity, remainingTonnes })).toBe(warning)
})

// Wet tonnes are dry tonnes divided by the share: 300 / 0.8 = 375. An empty or 0 share leaves the
// quantity unchanged. Results are texts with four decimals, but the number 0 if the share is
// undefined or the quantity is empty or negative.
test.each([
  ['300', '0.8', '375.0000'],
  ['300', '', '300.0000'],
  // The share of dry grain isn't loaded yet.
  ['300', undefined, 0],
  ['300', 0, '300.0000'],
  ['200', '0.81', '246.9136'],
  ['', '0.8', 0],
  ['-10', '0.8', 0],
])('%s t of dry corn at %s are %s t of wet corn', (quantity, share, wet) => {
  expect(toWetTonnes(quantity, share)).toBe(wet)
})
