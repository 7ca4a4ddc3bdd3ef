import { expect, it } from 'vitest'
import { verifiyLimit } from './quoteLimits'

const config = { volumeLimit: 200, strikePriceDown: 2100, strikePriceUp: 2500 }
const wish = { config, quantity: 200, basePrice: '2100', requestCount: 4 }
const range = '期货基准价不可以低于 2100 元，高于 2500 元'

it.each([
  ['both limits themselves', {}, undefined],
  ['the upper price itself', { basePrice: '2500' }, undefined],
  ['a decimal point, before all else', { basePrice: '2300.5', quantity: 999 }, '期货基准价必须为整数，请重新输入'],
  ['what is no number', { basePrice: '23oo' }, '期货基准价必须为整数，请重新输入'],
  ['too much grain', { quantity: 200.01, basePrice: '1' }, '期货数量不可以高于 200 吨'],
  ['too little grain, after a price that is none', { minimumTonnes: 201, quantity: 200.5, basePrice: '1' }, '期货数量不能低于 201 吨'],
  ['the least grain itself', { minimumTonnes: 200 }, undefined],
  ['a low price', { basePrice: '2099' }, range],
  ['a high price', { basePrice: '2501' }, range],
  ['a high price without a limit', { basePrice: '2501', config: JSON.parse('{"strikePriceUp":null}') }, undefined],
  ['a low price without an upper limit', { basePrice: '1', config: { strikePriceDown: 2100 } }, '期货基准价不可以低于 2100 元'],
  ['a sixth request', { requestCount: 5 }, '操作频繁，请5分钟后尝试！'],
  ['no price where none is set', { basePrice: undefined }, undefined],
])('judges %s', (_case, change, trouble) => {
  expect(verifiyLimit({ ...wish, ...change })).toBe(trouble)
})
