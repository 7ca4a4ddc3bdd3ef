/*
 * Checks how a dictionary is loaded and searched, with the endpoint replaced by a mock. Each
 * `Once` reply serves just the next call, so the order of the steps matters.
 */
import { expect, test, vi } from 'vitest'
import { queryDictByKey } from '@/api/farmerGoods'
import { getDictValue, queryDictList } from './dictionary'

vi.mock('@/api/farmerGoods', () => ({ queryDictByKey: vi.fn() }))

test('finds entries by code; a refused dictionary is empty, but a failed request rejects', async () => {
  const entries = [{ key: '1', value: '50kg/袋', remark: '袋' }]
  vi.mocked(queryDictByKey).mockResolvedValueOnce({ code: '10000', message: '', data: entries })
  const packaging = await queryDictList('packaging_spec')
  // The number 1 finds key "1" because both are compared as text.
  expect([getDictValue(1, packaging, 'remark'), getDictValue('2', packaging, 'value')]).toEqual(['袋', ''])

  vi.mocked(queryDictByKey).mockRejectedValueOnce(new Error('offline'))
  await expect(queryDictList('packaging_spec')).rejects.toThrow('offline')
  vi.mocked(queryDictByKey).mockResolvedValueOnce({ code: '10001', message: '', data: null })
  expect(await queryDictList('packaging_spec')).toEqual([])
})
