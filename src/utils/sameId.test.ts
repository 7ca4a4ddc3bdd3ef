import { expect, test } from 'vitest'
import { sameId } from './sameId'

test.each([
  ['12', 12, true],
  ['1700000000000000007', '1700000000000000008', false],
  [undefined, undefined, false],
  ['', null, false],
])('%j and %j name the same record: %s', (one, other, same) => {
  expect(sameId(one, other)).toBe(same)
})
