/*
 * Checks that empty and null address parts leave no gap, and that `cacheValue` keeps the first
 * value.
 */
import { expect, test } from 'vitest'
import { cacheValue, commonAddress } from './common'

test('joins the parts of an address and skips missing ones', () => {
  const record = { province: '黑龙江省', city: '', street: null, village: '红星村' }
  expect(commonAddress(record, ['province', 'city', 'street', 'village'])).toBe('黑龙江省红星村')
})

test('compares a value with the first one that was set', () => {
  const { setValue, checkChange } = cacheValue<number>()
  // Before a value is set there is nothing to differ from, so the answer is false.
  expect(checkChange(1)).toBe(false)
  setValue(1)
  setValue(2)
  expect([checkChange(1), checkChange(2)]).toEqual([false, true])
})
