/*
 * Changes one valid request per case and checks which error is returned. Where several limits are
 * broken, the order decides: price format, minimum quantity, maximum quantity, price range, number
 * of requests.
 */
import { expect, it } from 'vitest'
import { verifiyLimit } from './quoteLimits'

const config = { volumeLimit: 200, strikePriceDown: 2100, strikePriceUp: 2500 }
/**
 * Four accepted requests still allow a fifth; with five, the next is refused.
 */
const input = { config, quantity: 200, basePrice: '2100', requestCount: 4 }
const rangeError = '期货基准价不可以低于 2100 元，高于 2500 元'

it.each([
  ['values equal to the limits', {}, undefined],
  ['a price equal to the upper limit', { basePrice: '2500' }, undefined],
  ['a decimal point, before all other errors', { basePrice: '2300.5', quantity: 999 }, '期货基准价必须为整数，请重新输入'],
  ['a text that is no number', { basePrice: '23oo' }, '期货基准价必须为整数，请重新输入'],
  ['too much grain', { quantity: 200.01, basePrice: '1' }, '期货数量不可以高于 200 吨'],
  ['too little grain, before a price out of range', { minimumTonnes: 201, quantity: 200.5, basePrice: '1' }, '期货数量不能低于 201 吨'],
  ['a quantity equal to the minimum', { minimumTonnes: 200 }, undefined],
  ['a low price', { basePrice: '2099' }, rangeError],
  ['a high price', { basePrice: '2501' }, rangeError],
  ['a high price without a limit', { basePrice: '2501', config: JSON.parse('{"strikePriceUp":null}') }, undefined],
  ['a low price without an upper limit', { basePrice: '1', config: { strikePriceDown: 2100 } }, '期货基准价不可以低于 2100 元'],
  ['a sixth request', { requestCount: 5 }, '操作频繁，请5分钟后尝试！'],
  ['no price if the seller sets none', { basePrice: undefined }, undefined],
])('checks %s', (_case, change, error) => {
  // The spread replaces whole fields, so a case with its own `config` also loses the volume limit
  // of 200 and any price limit it doesn't repeat.
  expect(verifiyLimit({ ...input, ...change })).toBe(error)
})
