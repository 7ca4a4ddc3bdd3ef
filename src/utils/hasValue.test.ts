import { expect, test } from 'vitest'
import { presentFields } from './hasValue'

test('what a record doesn’t tell overwrites nothing, while 0 and false are told', () => {
  const known = { id: '1', bank: 'PSBC', owed: 5, isLate: true }
  expect({ ...known, ...presentFields({ id: undefined, bank: null, owed: 0, isLate: false }) }).toEqual({
    id: '1',
    bank: 'PSBC',
    owed: 0,
    isLate: false,
  })
})
