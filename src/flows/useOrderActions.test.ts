/*
 * Checks how a cancelled order or revoked pricing is recognized from the backend's lists.
 * `useCommitment` is mocked, so nothing is submitted: the tests pick `findResult` out of the
 * options it was called with and run it directly.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import * as futures from '@/api/futures'
import * as summerOrder from '@/api/summerOrder'
import { useCommitment } from '@/composables/useCommitment'
import { useOrderActions } from './useOrderActions'

vi.mock('@/api/futures')
vi.mock('@/api/summerOrder')
vi.mock('@/composables/useCommitment')

const reply = (code: string, data: unknown) => ({ code, message: '', data }) as never

/** Calls the `findResult` option of the submission with this key, while the backend returns `list` as the existing records. */
async function findResultIn(key: string, input: unknown, list: never): Promise<unknown> {
  // Both requests get the same list, since each action reads just one of them.
  vi.mocked(summerOrder.getSummerOrderList).mockResolvedValue(list)
  vi.mocked(futures.getPriceDetailByContractNo).mockResolvedValue(list)
  const options = vi.mocked(useCommitment).mock.calls.find(([{ key: optionKey }]) => optionKey === key)![0]
  return options.findResult!(input as never, undefined as never)
}

// The reset must come first, because it also erases the recorded calls in which `findResultIn`
// looks up the options.
beforeEach(() => {
  vi.resetAllMocks()
  useOrderActions({ refresh: vi.fn() })
})

it.each([
  ['cancelOrder', 'O', { list: [{ orderId: 'O', showStatus: 1 }] }, { list: [{ orderId: 'O', showStatus: 9 }] }],
  ['revokePricing', { pricingNumber: 'P' }, [{ status: 1 }], [{ status: 6 }]],
])('%s has succeeded if the list shows it; a refusal of the list proves nothing', async (key, input, before, after) => {
  expect(await findResultIn(key, input, reply('10000', before))).toBe(false)
  expect(await findResultIn(key, input, reply('10000', after))).toBe(true)
  // An empty order list would count as cancelled, so a refusal must throw whatever data comes with
  // it.
  for (const data of [null, {}, [], after])
    await expect(findResultIn(key, input, reply('10001', data))).rejects.toMatchObject({ code: '10001' })
})
