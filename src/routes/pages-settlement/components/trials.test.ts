import { expect, it } from 'vitest'
import type { QuoteConfig } from '@/api/optionQuote'
import { isNumber, isTens, pricePerJin, settled, signed, trialTrouble } from './trials'

it.each([
  ['corn with a negative basis', ['-50', '2450', '0.86'], 1.032],
  ['soybean', ['300', '4500'], 2.4],
  ['both at nothing', ['-2450', '2450', '0.86'], 0],
  ['what binary fractions would spoil', ['0.1', '0.2'], 0.00015],
  ['a number that isn’t finished', ['30.', '2450'], 1.24],
])('works out %s', (_case, [basis, futures, share], price) => {
  expect(pricePerJin(basis, futures, share)).toBe(price)
})

it.each([
  ['30', true, '-30'],
  ['-30', false, '30'],
  ['-', true, ''],
  ['-', false, ''],
  ['30.', true, '-30.'],
  ['30.5', false, '30.5'],
  ['3.0.5', false, '3.0'],
  ['--3a0', true, '-30'],
  ['', true, ''],
])('writes "%s" under its sign', (typed, negative, shown) => {
  expect(signed(typed, negative)).toBe(shown)
})

it('knows a number from the beginning of one', () => {
  expect(['-30.', '0', '.5', '.', '-.', ''].map(isNumber)).toEqual([true, true, true, false, false, false])
})

it('writes a price as its number once it is typed', () => {
  expect(['200.0', '2200', '', '200.5', '.'].map(settled)).toEqual(['200', '2200', '0', '200.5', '.'])
})

it('takes quantities in tens, by what is sent', () => {
  expect(['20', '100', '0', '15', '2.0', '20.5', '.'].filter(isTens)).toEqual(['20', '100'])
})

const config = { strikePriceDown: 2100, strikePriceUp: 2500, volumeLimit: 5 } as QuoteConfig
const range = 'Trovell基准价不可以低于 2100 元，高于 2500 元'
it.each([
  ['2100', undefined],
  ['2500', undefined],
  ['2099', range],
  ['2501', range],
  ['200.5', 'Trovell基准价不能含有小数'],
])('judges a base price of %s', (basePrice, trouble) => {
  expect(trialTrouble(config, basePrice, 'Trovell')).toBe(trouble)
})
