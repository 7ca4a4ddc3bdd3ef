/*
 * Tests the log-in to the finance platform with mocked requests but the real user store, finance
 * store and navigation. Each test starts with a signed-in user, a known customer, empty storage
 * and new stores. The tests then change one reply or the session token, and check the outcome of
 * the log-in together with the customer that is left in the store.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { fetchFinanceToken } from '@/api/common/financeToken'
import * as finance from '@/api/finance'
import { getCompanyInfo } from '@/api/order'
import { reLaunch, topPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { useFinanceCustomer, useFinanceSession } from './useFinanceSession'

vi.mock('@/api/finance')
vi.mock('@/api/order')
vi.mock('@/api/common/financeToken')

const customer = {
  id: '9',
  customerName: '王建国',
  customerPhone: '139',
  customerNumber: '230',
  customerType: 'NATURAL_PERSON',
  compreGrade: 'A',
}
/**
 * With null, the reply is still a success. That is the only case in which the log-in may conclude
 * that the user isn't a customer.
 */
const mockCustomer = (data: typeof customer | null) =>
  vi.mocked(finance.getFinanceIsOpened).mockResolvedValue({ code: 200, message: '', data })

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  setActivePinia(createPinia())
  Object.assign(useUserStore(), { token: 'session', userInfo: { userId: '1' } })
  vi.mocked(fetchFinanceToken).mockResolvedValue()
  mockCustomer(customer)
  reLaunch('/pages-message/index')
})

it('finds the customer after a reload, with a single log-in for simultaneous calls', async () => {
  const { logIn } = useFinanceSession()
  const { findCustomer, awaitCustomer, customer, creditGrades } = useFinanceCustomer()
  // `findCustomer` starts the log-in, and the other two calls join it because the session token is
  // the same. The options given here therefore have no effect.
  await Promise.all([findCustomer(), awaitCustomer(), logIn({ tokenNeedsCustomer: true, userId: '139' })])
  // The store now holds the customer, so this call sends no request.
  await awaitCustomer()
  expect(fetchFinanceToken).toHaveBeenCalledOnce()
  expect([customer.value.customerId, creditGrades.value.COMPREHENSIVE, localStorage.customerId]).toEqual(['9', 'A', '"9"'])
})

it('removes a customer whom the platform no longer knows, and opens the page for opening the service', async () => {
  await useFinanceSession().logIn()
  mockCustomer(null)
  expect(await useFinanceSession().logIn()).toBe('notCustomer')
  const { customer, creditGrades, awaitCustomer } = useFinanceCustomer()
  expect([customer.value.customerId, creditGrades.value]).toEqual(['', {}])
  expect([localStorage.customerId, localStorage.level]).toEqual([undefined, undefined])
  // The store is empty again, so `awaitCustomer` logs in once more, gets null and redirects.
  await expect(awaitCustomer()).rejects.toThrow(Cancelled)
  expect(topPage()!.route).toBe('/pages-finance/openservice/index')
})

// Neither value has an id, so `okData` throws the refusal before `storeCustomer` could remove the
// record.
it.each([{}, { isOpened: false }])('keeps the stored customer after a refusal with the data %j', async (data) => {
  await useFinanceSession().logIn()
  vi.mocked(finance.getFinanceIsOpened).mockResolvedValue({ code: 500, message: '系统维护中', data: data as never })
  expect(await useFinanceSession().logIn()).toBe('failed')
  expect(useFinanceCustomer().customer.value.customerId).toBe('9')
})

it('discards the result of a log-in if another user has signed in since', async () => {
  // The token changes while the requests are running. The log-in started with "session" and finds
  // "next" afterwards, so it throws before it stores the customer.
  vi.mocked(fetchFinanceToken).mockImplementation(async () => void (useUserStore().token = 'next'))
  await expect(useFinanceCustomer().findCustomer()).rejects.toThrow(Cancelled)
  expect(useFinanceCustomer().customer.value.customerId).toBe('')
})

it('finds the customer even if the token can’t be fetched', async () => {
  // The log-in stores the customer before it throws the token's failure, so `findCustomer` finds a
  // customer and ignores the failure.
  vi.mocked(fetchFinanceToken).mockRejectedValue(new Error('refused'))
  expect((await useFinanceCustomer().awaitCustomer()).customerId).toBe('9')
})

it('rejects for guests, and for a customer whose session has expired', async () => {
  await useFinanceCustomer().awaitCustomer()
  // The record stays in the store, but `customer` is empty without a session token. So a new
  // log-in starts, and it rejects before it fetches a second finance token.
  useUserStore().token = ''
  await expect(useFinanceCustomer().awaitCustomer()).rejects.toEqual({ code: '401' })
  expect(fetchFinanceToken).toHaveBeenCalledOnce()
})

it('fails instead of asking an enterprise to open the service again if its company id is missing', async () => {
  Object.assign(useUserStore(), { externalUserTypeCode: 2 })
  vi.mocked(getCompanyInfo).mockResolvedValue({ code: '10000', message: '', data: {} })
  // If the missing company id were ignored, this reply would lead to "notCustomer" instead of
  // "failed".
  mockCustomer(null)
  expect(await useFinanceSession().logIn()).toBe('failed')
})
