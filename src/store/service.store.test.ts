/*
 * Checks the figures of the service and sale pages with the real stores and API functions; only
 * the `read` and `get` methods of the request module are faked. Each test fills `responses` with
 * the data it needs, and a path whose last word isn't listed there fails like a lost connection.
 * The two stores are tested together because `dealData` combines the service store's own summary
 * with the sales totals of the other store.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import request from '@/api/common/request'
import { resetAccount } from './resetAccount'
import { useSellInfoStore } from './sellInfo.store'
import { useServiceStore } from './service.store'
import { useUserStore } from './user.store'

/** The data of the responses, by the last word of the request's path. Other requests fail. */
let responses: Record<string, unknown>
const respond = async (path: string) => {
  const name = path.split('/').at(-1)!
  if (!(name in responses)) throw new Error('offline')
  return { code: '10000', message: '', data: responses[name] }
}
const readRequest = vi.spyOn(request, 'read').mockImplementation(respond as typeof request.read)
vi.spyOn(request, 'get').mockImplementation(respond as typeof request.get)

beforeEach(() => {
  // The spy lives as long as the module, so its calls are cleared for the tests that count or list
  // them.
  setActivePinia(createPinia())
  readRequest.mockClear()
})

test('a failed request doesn’t change its figures in the business summary', async () => {
  responses = {
    bookStatusCount: [
      { numType: 'done', num: 4 },
      { numType: 'inTransit', num: 2 },
    ],
    getTotal: { signedArea: 120, performanceYield: 80 },
    token: { total: 3, list: [{ orderStatus: 20 }, { orderStatus: 30 }, { orderStatus: 20 }] },
    getFarmerGrainReturn: { orderFarmerDTOS: [{ grainRemaining: 0.1 }, { grainRemaining: 0.2 }] },
  }
  const store = useServiceStore()
  store.setSummary({ quantity: 7 })
  await store.getTransUnit()
  // Two of the three shop orders have the status 20, hence 2 pending. The tonnage is exactly 0.3,
  // where plain floating-point addition of 0.1 and 0.2 would give 0.30000000000000004.
  expect(store.dealData).toMatchObject({
    inTrains: 2,
    signedArea: 120,
    performanceYield: 80,
    shopOrderTotal: 3,
    shopOrderPendingCount: 2,
    quantity: 7,
    remainingTonnage: 0.3,
  })

  // The bookings now load without an `inTransit` entry and the other requests fail; neither case
  // may overwrite a figure with 0.
  responses = { bookStatusCount: [] }
  await store.getTransUnit()
  expect(store.dealData).toMatchObject({ inTrains: 2, remainingTonnage: 0.3 })
  resetAccount()
  expect(store.dealData).toMatchObject({ inTrains: 0, signedArea: 0 })
})

test('both pages show the same sales of a season', async () => {
  responses = { queryTotal: { totalSettlement: 1234567.8, totalPayment: 0 } }
  const store = useSellInfoStore()
  await store.getSellSummary('2024')
  await store.getSellSummary(null)
  await store.getSellSummary()
  // Null asks for all seasons without forgetting the chosen one, so the call without an argument
  // returns to 2024.
  expect(readRequest.mock.calls.map(([, query]) => query)).toMatchObject([{ seasonId: '2024' }, { seasonId: null }, { seasonId: '2024' }])
  expect(store.sellSummary).toEqual({ totalSettlement: '1,234,567.8', totalPayment: '0', totalWeight: '0', batchCode: '暂无产季信息' })
  expect(useServiceStore().dealData.totalSettlement).toBe('1,234,567.8')
})

test('the sales of an enterprise aren’t requested', async () => {
  responses = { queryInfoByPage: { list: [{ id: '7' }] } }
  useUserStore().$patch({ token: 'token', externalUserTypeCode: 2 })
  await useServiceStore().initService()
  expect(useServiceStore().hotFunc).toEqual([{ id: '7' }])
  // Failed summary requests would leave no trace in the state, so only the number of requests
  // shows that none were sent.
  expect(readRequest).toHaveBeenCalledTimes(1)
})
