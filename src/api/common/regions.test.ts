/*
 * Runs the region lookups against a mocked `getRegions`, so each test decides what the backend
 * replies. The cache in `regions.ts` isn't cleared between the tests: later ones reuse the
 * provinces and the cities of 23 that the first test fetched, so the order of the tests and their
 * region codes matter.
 */
import { expect, it, vi } from 'vitest'
import { getRegions } from '@/api/basics'
import { toRegionFields, findRegions, fetchSubregions } from './regions'

vi.mock('@/api/basics')
/**
 * Takes the digits of a name as its code: '哈尔滨2301' gets the code '2301'.
 */
const reply = (...names: string[]) => ({
  code: '10000',
  message: '',
  data: names.map((name) => ({ code: name.replace(/\D/g, ''), name })),
})

it('finds the names of stored codes, and fetches each list once, but a failed one again', async () => {
  vi.mocked(getRegions)
    .mockResolvedValueOnce({ code: '500', message: '系统繁忙', data: null })
    .mockImplementation(async (code) => (code ? reply('哈尔滨2301', '大庆2306') : reply('黑龙江23', '吉林22')))
  await expect(fetchSubregions()).rejects.toMatchObject({ message: '系统繁忙' })

  const names = async (...codes: Parameters<typeof findRegions>[0]) => (await findRegions(codes)).map(({ name }) => name)
  expect(await names(23, '2306', undefined)).toEqual(['黑龙江23', '大庆2306', ''])
  expect(await names('23', '2399', '230101')).toEqual(['黑龙江23', '', ''])
  expect(await names(null, '2306')).toEqual(['', ''])
  // The failed first list isn't cached, hence '' twice. A code without a parent code, as in the
  // last lookup, sends no request.
  expect(vi.mocked(getRegions).mock.calls).toEqual([[''], [''], ['23'], ['2399']])
})

it('adds the names of a region that was stored without names', async () => {
  vi.mocked(getRegions).mockImplementation(async (code) => reply(code ? `${code}区${code}01` : '黑龙江23'))
  const place = await toRegionFields(['23', '2301', '', '', ''])
  expect(place).toMatchObject({ provinceCode: '23', provinceName: '黑龙江23', cityCode: '2301', villageCode: '', villageName: '' })
  expect(place.cityName).not.toBe('')
  // Given names are used as they are: '村' at index 9 belongs to the code '5' at index 4.
  const chosen = ['1', '2', '3', '4', '5', '省', '市', '县', '镇', '村']
  expect(await toRegionFields(chosen)).toMatchObject({ villageCode: '5', villageName: '村' })
})

it('omits the names if they can’t be fetched, so that stored names stay', async () => {
  vi.mocked(getRegions).mockResolvedValue({ code: '500', message: '系统繁忙', data: null })
  // `toEqual` treats undefined fields as missing. The village has no code, so its name is emptied
  // instead of kept.
  expect(await toRegionFields(['31', '3101', '310101', '310101001', ''])).toEqual({
    provinceCode: '31',
    cityCode: '3101',
    districtCode: '310101',
    streetCode: '310101001',
    villageCode: '',
    villageName: '',
  })
})

it.each([
  ['cities of a province', 1, '500', false],
  ['counties of a city that has none', 2, '10000', true],
  ['towns of a county', 3, '500', false],
  ['villages of a town', 4, '500', true],
])('%s: level %i, response code %s without regions', async (_, level, code, isNone) => {
  vi.mocked(getRegions).mockResolvedValue({ code, message: '系统繁忙', data: null })
  // A rejection becomes undefined, to tell it from an empty list. Neither is cached, so each row
  // can use the code 99 again.
  const regions = await fetchSubregions('99', level).catch(() => undefined)
  expect(regions).toEqual(isNone ? [] : undefined)
})
