/*
 * Checks that formatting loses nothing: '1,234.50' is read as 1234.5, formatted as '1234.5' and
 * read as 1234.5 again.
 */
import { expect, test } from 'vitest'
import { formatQuantity, toDecimal } from './quantity'

test.each([
  ['1,234.50', 1234.5],
  [null, 0],
  ['', 0],
  ['abc', 0],
  ['♾️', 0],
  ['Infinity', 0],
  ['0x10', 0],
  [' 7.25 ', 7.25],
  ['1e2', 100],
  [0, 0],
])('%j is read as the quantity %d, before and after formatting', (value, quantity) => {
  expect(toDecimal(value)).toBe(quantity)
  expect(toDecimal(formatQuantity(value))).toBe(quantity)
})
