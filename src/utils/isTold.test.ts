/*
 * Lays the output of `toldOf` over known fields: `id` and `bank` drop out of the patch, so '1' and
 * 'PSBC' survive the spread.
 */
import { expect, test } from 'vitest'
import { toldOf } from './isTold'

test('what a record doesn’t tell overwrites nothing, while 0 and false are told', () => {
  const known = { id: '1', bank: 'PSBC', owed: 5, isLate: true }
  expect({ ...known, ...toldOf({ id: undefined, bank: null, owed: 0, isLate: false }) }).toEqual({
    id: '1',
    bank: 'PSBC',
    owed: 0,
    isLate: false,
  })
})
