import { expect, test, vi } from 'vitest'
import { iWannaSettlement } from '@/api/settlement'
import { hasMethod } from './settlementMethod'

vi.mock('@/api/settlement')

test.each([
  ['another load waits', [{ grainResult: [{ detail: [{ code: 'B' }] }] }], true],
  ['it still waits', [{ grainResult: [{ detail: [{ code: 'A' }] }] }], false],
  ['none waits any more', null, true],
])('whether a load has its way of settlement: %s', async (_, storeLocation, chosen) => {
  vi.mocked(iWannaSettlement).mockResolvedValue({ code: '10000', message: '', data: { storeLocation } } as never)
  expect(await hasMethod(['A'])).toBe(chosen)
})
