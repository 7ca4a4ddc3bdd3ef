import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import request from '@/api/common/request'
import { resetAccount } from './resetAccount'
import { useSellInfoStore } from './sellInfo.store'
import { useServiceStore } from './service.store'
import { useUserStore } from './user.store'

/** What the backend answers by the end of the path; a call that isn't here gets no answer. */
let answers: Record<string, unknown>
const answer = async (path: string) => {
  const name = path.split('/').at(-1)!
  if (!(name in answers)) throw new Error('offline')
  return { code: '10000', message: '', data: answers[name] }
}
const ask = vi.spyOn(request, 'read').mockImplementation(answer as typeof request.read)
vi.spyOn(request, 'get').mockImplementation(answer as typeof request.get)

beforeEach(() => {
  setActivePinia(createPinia())
  ask.mockClear()
})

test('the business summary takes what arrives and keeps the rest', async () => {
  answers = {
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
  expect(store.dealData).toMatchObject({
    inTrains: 2,
    signedArea: 120,
    performanceYield: 80,
    shopOrderTotal: 3,
    shopOrderPendingCount: 2,
    quantity: 7,
    remainingTonnage: 0.3,
  })

  answers = { bookStatusCount: [] }
  await store.getTransUnit()
  expect(store.dealData).toMatchObject({ inTrains: 2, remainingTonnage: 0.3 })
  resetAccount()
  expect(store.dealData).toMatchObject({ inTrains: 0, signedArea: 0 })
})

test('a season’s sales are shown on both pages', async () => {
  answers = { queryTotal: { totalSettlement: 1234567.8, totalPayment: 0 } }
  const store = useSellInfoStore()
  await store.getSellSummary('2024')
  await store.getSellSummary(null)
  await store.getSellSummary()
  expect(ask.mock.calls.map(([, query]) => query)).toMatchObject([{ seasonId: '2024' }, { seasonId: null }, { seasonId: '2024' }])
  expect(store.sellSummary).toEqual({ totalSettlement: '1,234,567.8', totalPayment: '0', totalWeight: '0', batchCode: '暂无产季信息' })
  expect(useServiceStore().dealData.totalSettlement).toBe('1,234,567.8')
})

test('an enterprise has no sales of its own to sum up', async () => {
  answers = { queryInfoByPage: { list: [{ id: '7' }] } }
  useUserStore().$patch({ token: 'token', externalUserTypeCode: 2 })
  await useServiceStore().initService()
  expect(useServiceStore().hotFunc).toEqual([{ id: '7' }])
  expect(ask).toHaveBeenCalledTimes(1)
})
