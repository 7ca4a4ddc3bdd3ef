/*
 * Checks the arithmetic and the input rules of the price calculators, including text that is only
 * half typed.
 */
import { expect, it } from 'vitest'
import type { QuoteConfig } from '@/api/optionQuote'
import { isNumber, isMultipleOfTen, calculatePricePerJin, normalizePrice, addSign, getTrialPriceError } from './trials'

// For the first case, (-50 + 2450) × 0.86 / 2000 = 1.032. Without a share the factor is 1, so
// soybean gives 4800 / 2000 = 2.4.
it.each([
  ['corn with a negative basis', ['-50', '2450', '0.86'], 1.032],
  ['soybean', ['300', '4500'], 2.4],
  ['prices that add up to 0', ['-2450', '2450', '0.86'], 0],
  ['decimals that binary fractions can’t represent', ['0.1', '0.2'], 0.00015],
  ['a number that is still being typed', ['30.', '2450'], 1.24],
])('calculates the price per jin for %s', (_case, [basis, futures, share], price) => {
  expect(calculatePricePerJin(basis, futures, share)).toBe(price)
})

// A minus in the text is dropped, and only the switch decides the sign. Text is cut before a
// second decimal point, so '3.0.5' becomes '3.0'.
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
])('gives "%s" the chosen sign', (text, isNegative, expected) => {
  expect(addSign(text, isNegative)).toBe(expected)
})

it('distinguishes numbers from incomplete input', () => {
  expect(['-30.', '0', '.5', '.', '-.', ''].map(isNumber)).toEqual([true, true, true, false, false, false])
})

it('normalizes a typed price', () => {
  // Empty text becomes '0' because `Number('')` is 0, while '.' isn't a number and stays
  // unchanged.
  expect(['200.0', '2200', '', '200.5', '.'].map(normalizePrice)).toEqual(['200', '2200', '0', '200.5', '.'])
})

it('accepts only multiples of ten', () => {
  expect(['20', '100', '0', '15', '2.0', '20.5', '.'].filter(isMultipleOfTen)).toEqual(['20', '100'])
})

const config = { strikePriceDown: 2100, strikePriceUp: 2500, volumeLimit: 5 } as QuoteConfig
const range = 'Trovell基准价不可以低于 2100 元，高于 2500 元'
// Both limits are allowed themselves. 200.5 is also below the minimum, but the check for decimals
// comes first and decides the message.
it.each([
  ['2100', undefined],
  ['2500', undefined],
  ['2099', range],
  ['2501', range],
  ['200.5', 'Trovell基准价不能含有小数'],
])('checks a base price of %s', (basePrice, errorMessage) => {
  expect(getTrialPriceError(config, basePrice, 'Trovell')).toBe(errorMessage)
})
