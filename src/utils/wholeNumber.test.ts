/*
 * The check gets the cleaned text, not the raw input: 007 passes as 7, while 30.5 keeps its point
 * and fails.
 */
import { expect, test } from 'vitest'
import { isWholeNumber, cleanWholeNumber } from './wholeNumber'

test.each([
  ['0', '', false],
  ['.', '', false],
  ['-5', '', false],
  ['12.', '12.', false],
  ['30.5', '30.5', false],
  ['2300。5', '2300.5', false],
  ['2,300', '2300', true],
  ['12a3', '123', true],
  ['007', '7', true],
])('cleans “%s” to “%s”, which is a whole number: %s', (input, cleaned, isWhole) => {
  expect(cleanWholeNumber(input)).toBe(cleaned)
  expect(isWholeNumber(cleaned)).toBe(isWhole)
})
