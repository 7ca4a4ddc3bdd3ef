/*
 * Checks the error messages for a typed quantity and the reading of the minimum tonnes from a JSON
 * setting.
 */
import { expect, it } from 'vitest'
import { getMinimumDeliveredTonnes, getQuantityError } from './trovellRules'

// The first failed check decides the message: 205 is a positive integer, so it fails only as a
// multiple of ten.
it.each([
  ['', '请输入Trovell数量'],
  ['0', 'Trovell数量必须为正整数'],
  ['-200', 'Trovell数量必须为正整数'],
  ['200.5', 'Trovell数量必须为正整数'],
  ['2oo', 'Trovell数量必须为正整数'],
  ['205', 'Trovell数量需为10的整倍数'],
  ['310', 'Trovell数量不可以高于 300 吨'],
  ['300', undefined],
  // The minimum is checked only when a quote is requested.
  ['150', undefined],
])('"%s" of 300 tonnes: %s', (quantity, errorMessage) => {
  expect(getQuantityError(quantity, 300)).toBe(errorMessage)
})

// '60' is valid JSON but not a list, so it gives undefined like the broken text '[{'.
it.each([
  ['[{"grainCategoryName":"玉米","subscribeNumber":"60"}]', 60],
  ['[{"grainCategoryName":"水稻","subscribeNumber":60}]', undefined],
  ['{"grainCategoryName":"玉米"}', undefined],
  ['60', undefined],
  ['[{', undefined],
  [undefined, undefined],
])('reads the minimum tonnes of corn from %s', (setting, minimum) => {
  expect(getMinimumDeliveredTonnes(setting, '玉米')).toBe(minimum)
})
