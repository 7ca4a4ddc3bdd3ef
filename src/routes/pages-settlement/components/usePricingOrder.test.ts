/*
 * Checks what `usePricingOrder` concludes when the backend may have received a request but its
 * response was lost. The API module is mocked, so the outcome can only be read from the mocked
 * order list or order detail. The shared `onSuccess` spy shows which order number, if any, was
 * recognized as the result.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import * as api from '@/api/futures'
import { NoResponse } from '@/utils/noResponse'
import { usePricingOrder } from './usePricingOrder'

vi.mock('@/api/futures')
vi.mock('@/utils/dialog', () => ({ openDialog: async () => true }))

const reply = (data: unknown, code = '10000') => ({ code, message: '', data }) as never
const order = { codeList: ['RC1'], pricingPrice: '2300' }
const existingPricing = { pricingNumber: 'DJ1', pricingPrice: 2200, pricingQuantity: 30, status: 1 }
const newPricing = { pricingNumber: 'DJ2', pricingPrice: 2300, pricingQuantity: 31, status: 1 }

/**
 * Applies the requested statuses as a filter. An order with status 6 is therefore in the list of
 * all statuses but not in the list of active ones.
 */
const mockPricings = (pricings: (typeof existingPricing)[]) =>
  vi
    .mocked(api.getPriceListByContractNo)
    .mockImplementation(async ({ statusList }) => reply(pricings.filter(({ status }) => [statusList].flat().includes(status))))

const onSuccess = vi.fn()
const lostResponse = new NoResponse('busy')
const createOrders = () => usePricingOrder('QH1', { onSuccess, refresh: () => {} })

// `resetAllMocks` also removes mock implementations, so the default list has to be set after it.
beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  vi.resetAllMocks()
  mockPricings([existingPricing])
})

test.each([
  ['is found', order, [newPricing, existingPricing], [['DJ2']]],
  ['with several quantities is found by their common price', { summerFutureReq: [order, order] }, [newPricing, existingPricing], [['DJ2']]],
  ['isn’t confused with an existing order', { pricingPrice: '2200' }, [existingPricing], []],
  ['isn’t confused with a revoked order', order, [{ ...newPricing, status: 6 }, existingPricing], []],
  ['isn’t confused with an order at another price', { pricingPrice: '2400' }, [newPricing, existingPricing], []],
])('an order whose response was lost %s', async (_case, input, pricings, successCalls) => {
  // The list changes only during sending, so DJ2 is missing from a list fetched earlier and counts
  // as new.
  vi.mocked(api.applyFuturesPricing).mockImplementation(async () => {
    mockPricings(pricings)
    throw lostResponse
  })
  // The rejection is ignored, because the cases are judged by the calls of `onSuccess` alone.
  await createOrders()
    .placeOrder(input)
    .catch(() => {})
  expect(onSuccess.mock.calls).toEqual(successCalls)
})

test('a change whose response was lost isn’t sent again once it has arrived', async () => {
  const { changeOrder } = createOrders()
  // A second attempt would succeed, so only the call count of 1 proves that nothing was sent
  // again.
  vi.mocked(api.updateFuturesPricing).mockRejectedValueOnce(lostResponse).mockResolvedValue(reply(null))
  vi.mocked(api.getPriceDetailByContractNo).mockResolvedValue(reply([newPricing]))
  // '2300.0' matches the stored 2300 because both are compared as numbers.
  await changeOrder({ pricingNumber: 'DJ2', pricingPrice: '2300.0' })
  expect([vi.mocked(api.updateFuturesPricing).mock.calls.length, onSuccess.mock.calls]).toEqual([1, [['DJ2']]])
})
