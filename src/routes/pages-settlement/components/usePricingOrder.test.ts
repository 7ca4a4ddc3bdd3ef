import { beforeEach, expect, test, vi } from 'vitest'
import { NoAnswer } from '@/api/common/request'
import * as api from '@/api/futures'
import { usePricingOrder } from './usePricingOrder'

vi.mock('@/api/futures')

const reply = (data: unknown, code = '10000') => ({ code, message: '', data }) as never
const order = { codeList: ['RC1'], pricingPrice: '2300' }
const known = { pricingNumber: 'DJ1', pricingPrice: 2200, pricingQuantity: 30 }
const placed = { pricingNumber: 'DJ2', pricingPrice: 2300, pricingQuantity: 31 }

beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(api.getPriceListByContractNo).mockResolvedValue(reply([known]))
})

test('an order whose answer was lost is found, not sent again', async () => {
  const { place } = usePricingOrder('QH1')
  vi.mocked(api.applyFuturesPricing).mockRejectedValueOnce(new NoAnswer('timeout'))
  await expect(place(order)).rejects.toThrow()
  vi.mocked(api.getPriceListByContractNo).mockResolvedValue(reply([placed, known]))
  expect(await place(order)).toEqual(placed)
  expect(api.applyFuturesPricing).toHaveBeenCalledOnce()
})

test('an order that never arrived, or was refused, is sent again', async () => {
  const { place } = usePricingOrder('QH1')
  vi.mocked(api.applyFuturesPricing)
    .mockRejectedValueOnce(new NoAnswer('offline'))
    .mockResolvedValueOnce(reply(null, '10001'))
    .mockResolvedValueOnce(reply([placed]))
  await expect(place(order)).rejects.toThrow()
  await expect(place(order)).rejects.toMatchObject({ code: '10001' })
  expect(await place(order)).toEqual({ pricingNumber: 'DJ2' })
})

test('a change that has arrived doesn’t count twice', async () => {
  const { change } = usePricingOrder('QH1')
  vi.mocked(api.updateFuturesPricing).mockRejectedValueOnce(new NoAnswer('timeout')).mockResolvedValue(reply(null))
  await expect(change('DJ1', '2300')).rejects.toThrow()
  vi.mocked(api.getPriceDetailByContractNo).mockResolvedValue(reply([placed]))
  await change('DJ1', '2300')
  expect(api.updateFuturesPricing).toHaveBeenCalledOnce()
  await change('DJ1', '2350')
  expect(api.updateFuturesPricing).toHaveBeenCalledTimes(2)
})
