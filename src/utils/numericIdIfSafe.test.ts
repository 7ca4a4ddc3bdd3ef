/*
 * Checks which ids become numbers: 9007199254740993 lies above the safe integers, and '0012' stays
 * text because 12 reads back as '12'.
 */
import { expect, test } from 'vitest'
import { numericIdIfSafe } from './numericIdIfSafe'

test.each([
  ['12045', 12045],
  [12045, 12045],
  ['9007199254740991', 9007199254740991],
  ['9007199254740993', '9007199254740993'],
  ['1700000000000000007', '1700000000000000007'],
  ['', ''],
  ['0012', '0012'],
  ['A12', 'A12'],
])('%j is sent as %j', (id, sent) => {
  expect(numericIdIfSafe(id)).toBe(sent)
})
