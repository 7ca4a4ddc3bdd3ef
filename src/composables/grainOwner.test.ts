/*
 * Checks whose id and name a booking carries when the user acts for an enterprise.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { useUserStore } from '@/store/user.store'
import { getGrainCustomer } from './grainOwner'

const company = { userId: '1', socialCreditCode: '9123', companyName: '丰盈合作社', mobile: '13900000000' }
const person = { idCardNum: '2301', realName: '李建国' }

// The id number decides: the second row keeps `realName`, yet the enterprise's code and name are
// expected.
test.each([
  ['the person who acts for it', { ...company, ...person }, ['2301', '李建国']],
  ['the enterprise itself if the person’s id number is missing', { ...company, realName: '李建国' }, ['9123', '丰盈合作社']],
])('the customer of an enterprise’s bookings is %s', async (_, userInfo, expected) => {
  // Must run before `useUserStore`, so that the test and `getGrainCustomer` share one new store
  // per row.
  setActivePinia(createPinia())
  Object.assign(useUserStore(), { token: 't', externalUserTypeCode: 2, userInfo })
  const { customerId, customerName, customerPhone } = await getGrainCustomer()
  expect([customerId, customerName, customerPhone]).toEqual([...expected, '13900000000'])
})
