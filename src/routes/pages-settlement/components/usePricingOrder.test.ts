import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import * as api from '@/api/futures'
import { NoAnswer } from '@/utils/noAnswer'
import { usePricingOrder } from './usePricingOrder'

vi.mock('@/api/futures')
vi.mock('@/utils/dialog', () => ({ openDialog: async () => true }))

const reply = (data: unknown, code = '10000') => ({ code, message: '', data }) as never
const order = { codeList: ['RC1'], pricingPrice: '2300' }
const known = { pricingNumber: 'DJ1', pricingPrice: 2200, pricingQuantity: 30, status: 1 }
const placed = { pricingNumber: 'DJ2', pricingPrice: 2300, pricingQuantity: 31, status: 1 }

const listed = (pricings: (typeof known)[]) =>
  vi
    .mocked(api.getPriceListByContractNo)
    .mockImplementation(async ({ statusList }) => reply(pricings.filter(({ status }) => [statusList].flat().includes(status))))

const next = vi.fn()
const lost = new NoAnswer('busy')
const ordering = () => usePricingOrder('QH1', { next, refresh: () => {} })

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  vi.resetAllMocks()
  listed([known])
})

test.each([
  ['is found', order, [placed, known], [['DJ2']]],
  ['for several quantities is found by their common price', { summerFutureReq: [order, order] }, [placed, known], [['DJ2']]],
  ['isn’t one that was there before', { pricingPrice: '2200' }, [known], []],
  ['isn’t one that was revoked', order, [{ ...placed, status: 6 }, known], []],
  ['isn’t one at another price', { pricingPrice: '2400' }, [placed, known], []],
])('an order whose answer was lost %s', async (_case, wish, now, shown) => {
  vi.mocked(api.applyFuturesPricing).mockImplementation(async () => {
    listed(now)
    throw lost
  })
  await ordering()
    .place(wish)
    .catch(() => {})
  expect(next.mock.calls).toEqual(shown)
})

test('a change that has arrived doesn’t count twice', async () => {
  const { change } = ordering()
  vi.mocked(api.updateFuturesPricing).mockRejectedValueOnce(lost).mockResolvedValue(reply(null))
  vi.mocked(api.getPriceDetailByContractNo).mockResolvedValue(reply([placed]))
  await change({ pricingNumber: 'DJ2', pricingPrice: '2300.0' })
  expect([vi.mocked(api.updateFuturesPricing).mock.calls.length, next.mock.calls]).toEqual([1, [['DJ2']]])
})
