/*
 * Runs the number patterns over samples separated by spaces, one list that must match and one that
 * must not. `POSITIVE_INTEGER` has its own test with `replace`, because it matches the characters
 * to remove.
 */
import { expect, it } from 'vitest'
import * as patterns from './patterns'

it.each<[Exclude<keyof typeof patterns, 'POSITIVE_INTEGER'>, string, string]>([
  ['INTEGER', '0 7 -12', '-0 07 1.0 +1'],
  ['NON_NEGATIVE_INTEGER', '0 10', '-1 01 1.5'],
  ['POSITIVE_NUMBER_WITH_TWO_DECIMALS', '1 01.5 0.05 120.25', '0 00 0.0 0.00 1.234 1.'],
  ['POSITIVE_PERCENTAGE_WITH_TWO_DECIMALS', '100 100.00 99.99 1 0.1 0.25 0.09', '0 0.0 0.00 100.01 101 05 0.005'],
])('%s matches %s, but not %s', (name, matching, others) => {
  // The filter keeps the samples that fail, so a broken pattern is reported with the texts
  // concerned.
  expect(matching.split(' ').filter((text) => !patterns[name].test(text))).toEqual([])
  expect(others.split(' ').filter((text) => patterns[name].test(text))).toEqual([])
})

it.each([
  ['0', ''],
  ['12a3', '123'],
  ['2300.5', '23005'],
  ['0050', '50'],
])('POSITIVE_INTEGER reduces %s to %s', (input, clean) => {
  expect(input.replace(patterns.POSITIVE_INTEGER, '')).toBe(clean)
})
