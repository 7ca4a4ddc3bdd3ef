/*
 * Checks how the backend's list of loads without a settlement method is turned into a yes or no,
 * including a missing list and a refused request.
 */
import { expect, test, vi } from 'vitest'
import { iWannaSettlement } from '@/api/settlement'
import { hasSettlementMethod } from './settlementMethod'

vi.mock('@/api/settlement')

// The backend's codes are numbers and the argument is a string, so the second row also needs 7 to
// match '7'.
test.each([
  ['another load is waiting', [{ grainResult: [{ detail: [{ code: 8 }] }] }], true],
  ['the load is waiting', [{ grainResult: [{ detail: [{ code: 7 }] }] }], false],
  ['no load is waiting', null, true],
])('whether a load has a settlement method: %s', async (_, storeLocation, hasMethod) => {
  vi.mocked(iWannaSettlement).mockResolvedValue({ code: '10000', message: '', data: { storeLocation } } as never)
  expect(await hasSettlementMethod(['7'])).toBe(hasMethod)
})

test('throws a refusal, because an empty list would mean that all loads have a method', async () => {
  vi.mocked(iWannaSettlement).mockResolvedValue({ code: '10001', message: '暂无数据', data: { storeLocation: [], carNum: 0 } } as never)
  await expect(hasSettlementMethod(['7'])).rejects.toMatchObject({ message: '暂无数据' })
})
