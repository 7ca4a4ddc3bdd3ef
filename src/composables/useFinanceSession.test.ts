import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import * as finance from '@/api/finance'
import { removeStorage } from '@/device/storage'
import { reLaunch, topPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { encrypt, useFinanceCustomer, useFinanceSession } from './useFinanceSession'

vi.mock('@/api/finance')

// Known answers, made with another implementation. The second text fills its block, which adds a whole one.
it.each([
  ['session-token', 'a7E16IsajhDmZa0RR6KidA=='],
  ['0123456789abcdef', 'w4NOq+up0fvfUkKI04vSpN/sG9AwVTaK6xMS1hnjtBQ='],
])('encrypts %s as the finance platform expects it', async (text, cipher) => {
  expect(await encrypt(text, 'SANDBOXKEY000001', '1000000000000001')).toBe(cipher)
})

const customer = { id: '9', customerName: '王建国', customerPhone: '139', customerNumber: '230', customerType: 'NATURAL_PERSON', compreGrade: 'A' }
const known = (data: typeof customer | null) => vi.mocked(finance.getFinanceIsOpened).mockResolvedValue({ code: 200, message: '', data })

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  setActivePinia(createPinia())
  Object.assign(useUserStore(), { token: 'session', userInfo: { userId: '1' } })
  vi.mocked(finance.oauthToken).mockResolvedValue({ code: 200, access_token: 'granted' })
  known(customer)
  reLaunch('/pages-message/index')
})

it('finds the customer of a page that was opened by a link, with one log-in for all who ask', async () => {
  const { logIn } = useFinanceSession()
  const { findCustomer, awaitCustomer, customer, level } = useFinanceCustomer()
  await Promise.all([findCustomer(), awaitCustomer(), logIn({ customerFirst: true, userId: '139' })])
  await awaitCustomer()
  expect(finance.oauthToken).toHaveBeenCalledOnce()
  expect([customer.value.customerId, level.value.COMPREHENSIVE, localStorage.customerId]).toEqual(['9', 'A', '"9"'])

  // Its token has lapsed.
  removeStorage('auth')
  await awaitCustomer()
  expect(finance.oauthToken).toHaveBeenCalledTimes(2)
})

it('forgets a customer whom the platform doesn’t know any more, and leads to the service', async () => {
  await useFinanceSession().logIn()
  known(null)
  expect(await useFinanceSession().logIn()).toBe('unopened')
  const { customer, level, awaitCustomer } = useFinanceCustomer()
  expect([customer.value.customerId, level.value, localStorage.customerId, localStorage.level]).toEqual(['', {}, undefined, undefined])
  await expect(awaitCustomer()).rejects.toThrow(Cancelled)
  expect(topPage()!.route).toBe('/pages-finance/openservice/index')
})

it('keeps nothing of a log-in whose user has left meanwhile', async () => {
  vi.mocked(finance.oauthToken).mockImplementation(async () => {
    useUserStore().token = 'next'
    return { code: 200, access_token: 'granted' }
  })
  await expect(useFinanceCustomer().findCustomer()).rejects.toThrow(Cancelled)
  expect([localStorage.auth, useFinanceCustomer().customer.value.customerId]).toEqual([undefined, ''])
})

it('asks guests to sign in, also where the session of a customer has expired', async () => {
  await useFinanceCustomer().awaitCustomer()
  useUserStore().token = ''
  await expect(useFinanceCustomer().awaitCustomer()).rejects.toEqual({ code: '401' })
  expect(finance.oauthToken).toHaveBeenCalledOnce()
})
