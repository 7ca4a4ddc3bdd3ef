import { beforeEach, expect, it, vi } from 'vitest'
import * as futures from '@/api/futures'
import * as summerOrder from '@/api/summerOrder'
import { useCommitment } from '@/composables/useCommitment'
import { useOrderActions } from './useOrderActions'

vi.mock('@/api/futures')
vi.mock('@/api/summerOrder')
vi.mock('@/composables/useCommitment')

const reply = (code: string, data: unknown) => ({ code, message: '', data }) as never

/** Whether the backend's list shows that a submission succeeded whose response was lost. */
async function isDone(key: string, wish: unknown, list: never): Promise<unknown> {
  vi.mocked(summerOrder.getSummerOrderList).mockResolvedValue(list)
  vi.mocked(futures.getPriceDetailByContractNo).mockResolvedValue(list)
  const action = vi.mocked(useCommitment).mock.calls.find(([options]) => options.key === key)![0]
  return action.findResult!(wish as never, undefined as never)
}

beforeEach(() => {
  vi.resetAllMocks()
  useOrderActions({ refresh: vi.fn() })
})

it.each([
  ['cancelOrder', 'O', { list: [{ orderId: 'O', showStatus: 1 }] }, { list: [{ orderId: 'O', showStatus: 9 }] }],
  ['revokePricing', { pricingNumber: 'P' }, [{ status: 1 }], [{ status: 6 }]],
])('%s is done once the list says so, and a refused list says nothing', async (key, wish, before, after) => {
  expect(await isDone(key, wish, reply('10000', before))).toBe(false)
  expect(await isDone(key, wish, reply('10000', after))).toBe(true)
  for (const data of [null, {}, [], after]) await expect(isDone(key, wish, reply('10001', data))).rejects.toMatchObject({ code: '10001' })
})
