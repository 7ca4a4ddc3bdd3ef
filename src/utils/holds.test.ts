/*
 * Checks the comparison of a stored record with what was sent: values are compared as texts, so
 * 230000 matches "230000" and null matches "".
 */
import { expect, test } from 'vitest'
import { holds } from './holds'

test('a record without the field doesn’t say that a change was stored', () => {
  const sent = { provinceCode: '230000', cityCode: '', note: '' }
  expect(holds({ provinceCode: 230000, cityCode: null }, sent)).toBe(true)
  expect(holds({ name: '王海' }, sent)).toBe(false)
  expect(holds({ provinceCode: '230000' }, { ...sent, token: '1' }, ['provinceCode'])).toBe(true)
})
