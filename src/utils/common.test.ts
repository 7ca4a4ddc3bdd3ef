import { expect, test } from 'vitest'
import { cacheValue, commonAddress } from './common'

test('an address is joined from the parts that are there', () => {
  const record = { province: '黑龙江省', city: '', street: null, village: '红星村' }
  expect(commonAddress(record, ['province', 'city', 'street', 'village'])).toBe('黑龙江省红星村')
})

test('a change is measured against the first value', () => {
  const { setValue, checkChange } = cacheValue<number>()
  expect(checkChange(1)).toBe(false)
  setValue(1)
  setValue(2)
  expect([checkChange(1), checkChange(2)]).toEqual([false, true])
})
