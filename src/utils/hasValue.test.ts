/*
 * Checks that merging only the filled fields lets 0 and false overwrite stored values, while
 * undefined and null don't.
 */
import { expect, test } from 'vitest'
import { filledFields } from './hasValue'

test('leaves out missing fields, but keeps 0 and false', () => {
  const stored = { id: '1', bank: 'PSBC', owed: 5, isLate: true }
  expect({ ...stored, ...filledFields({ id: undefined, bank: null, owed: 0, isLate: false }) }).toEqual({
    id: '1',
    bank: 'PSBC',
    owed: 0,
    isLate: false,
  })
})
