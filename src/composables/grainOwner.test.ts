import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { useUserStore } from '@/store/user.store'
import { getGrainCustomer } from './grainOwner'

const company = { userId: '1', socialCreditCode: '9123', companyName: '丰盈合作社', mobile: '13900000000' }
const person = { idCardNum: '2301', realName: '李建国' }

test.each([
  ['the person who sees to them', { ...company, ...person }, ['2301', '李建国']],
  ['the enterprise where no person is named', { ...company, realName: '李建国' }, ['9123', '丰盈合作社']],
])('an enterprise’s bookings are kept under %s', async (_, userInfo, who) => {
  setActivePinia(createPinia())
  Object.assign(useUserStore(), { token: 't', externalUserTypeCode: 2, userInfo })
  const { customerId, customerName, customerPhone } = await getGrainCustomer()
  expect([customerId, customerName, customerPhone]).toEqual([...who, '13900000000'])
})
