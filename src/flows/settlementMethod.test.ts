import { expect, test, vi } from 'vitest'
import { iWannaSettlement } from '@/api/settlement'
import { hasSettlementMethod } from './settlementMethod'

vi.mock('@/api/settlement')

test.each([
  ['another load waits', [{ grainResult: [{ detail: [{ code: 8 }] }] }], true],
  ['it still waits', [{ grainResult: [{ detail: [{ code: 7 }] }] }], false],
  ['none waits any more', null, true],
])('whether a load has its way of settlement: %s', async (_, storeLocation, chosen) => {
  vi.mocked(iWannaSettlement).mockResolvedValue({ code: '10000', message: '', data: { storeLocation } } as never)
  expect(await hasSettlementMethod(['7'])).toBe(chosen)
})

test('a refused list tells of no load that its way was chosen', async () => {
  vi.mocked(iWannaSettlement).mockResolvedValue({ code: '10001', message: '暂无数据', data: { storeLocation: [], carNum: 0 } } as never)
  await expect(hasSettlementMethod(['7'])).rejects.toMatchObject({ message: '暂无数据' })
})
