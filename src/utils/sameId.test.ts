/*
 * Checks that ids are compared as text: as numbers, the two long ids would round to the same
 * value.
 */
import { expect, test } from 'vitest'
import { sameId } from './sameId'

test.each([
  ['12', 12, true],
  ['1700000000000000007', '1700000000000000008', false],
  [undefined, undefined, false],
  ['', null, false],
])('%j and %j are the same id: %s', (first, second, expected) => {
  expect(sameId(first, second)).toBe(expected)
})
