/*
 * Passes one mixed query through `pickUrlValues` and expects exactly the ids and codes back.
 */
import { expect, test } from 'vitest'
import { pickUrlValues } from './pageValues'

test('an address contains ids and codes, but no personal data or amounts', () => {
  const inAddress = { id: '1700000000000000007', contractNumber: 'HT-2026_01', type: '2', codes: '7,8', priceRecordId: '5' }
  // `idCardNum`, `phone` and `remainNeedPay` contain only permitted characters, so just their key
  // endings exclude them.
  const others = {
    booking: '{"driver":"王强"}',
    grainCategoryName: '玉米',
    idCardNum: '230102196001011234',
    phone: '13800000000',
    remainNeedPay: '500',
    url: 'https://sign.example',
  }
  expect(pickUrlValues('/pages-my/help/list', { ...inAddress, ...others })).toEqual(inAddress)
})
