/*
 * Compares stored and sent values that differ in type or notation, such as 230000 and '230000'.
 */
import { expect, test } from 'vitest'
import { recordMatches } from './recordMatches'

test('compares the sent fields with the stored record; a missing field matches only an empty one', () => {
  const sent = { provinceCode: '230000', cityCode: '', note: '' }
  expect(recordMatches({ provinceCode: 230000, cityCode: null }, sent)).toBe(true)
  expect(recordMatches({ name: '王海' }, sent)).toBe(false)
  // Amounts may differ by 0.005 and still match, while the difference of 0.01 in the next check is
  // too much.
  expect(recordMatches({ area: '40.50', count: 12 }, { area: 40.505, count: '12.0' })).toBe(true)
  expect(recordMatches({ area: '40.50' }, { area: 40.51 })).toBe(false)
  // As numbers, both texts would round to the same value, so long digit strings must not be
  // compared as amounts.
  expect(recordMatches({ card: '6228480402564890019' }, { card: '6228480402564890018' })).toBe(false)
  expect(recordMatches({ provinceCode: '230000' }, { ...sent, token: '1' }, ['provinceCode'])).toBe(true)
})
