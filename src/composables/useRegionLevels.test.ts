/*
 * Checks how `useRegionLevels` fills three linked lists from a small region tree, and how it
 * reacts to choices, late responses and failures. The mocked `load` looks up the children of a
 * parent code in `tree`, where the empty code stands for the top level. A test opens the lists,
 * may choose or retry, and then compares the chosen codes, in which an empty string means that
 * nothing is chosen on that level.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { useRegionLevels } from './useRegionLevels'

// Two provinces: one with two cities, one whose only city has no districts.
const tree: Record<string, string[]> = {
  '': ['23', '44'],
  23: ['2301', '2306'],
  2301: ['230102', '230103'],
  2306: ['230624', '230625'],
  44: ['4419'],
  4419: [],
}
const createRegions = (code: string) => tree[code].map((subregion) => ({ code: subregion, name: `地区${subregion}` }))
const load = vi.fn(async (code: string) => createRegions(code))
const getChosenCodes = ({ chosen }: ReturnType<typeof useRegionLevels>) => chosen.value.map(({ code }) => code)

beforeEach(() => {
  // The reset also drops recorded calls and unused one-time replies, so the list of calls in the
  // retry test starts empty.
  load.mockReset().mockImplementation(async (code) => createRegions(code))
})

// A region that isn't found also affects the levels below it: 2399 is replaced by 2301, whose
// districts don't include 230625, so 230102 is selected. In the last case, 4419 has no districts,
// so the third list is empty.
it.each([
  ['the first region of every level if nothing is stored', [], ['23', '2301', '230102']],
  ['stored codes', ['23', '2306', '230625'], ['23', '2306', '230625']],
  ['names, and codes as numbers', ['地区23', 2306, '地区230625'], ['23', '2306', '230625']],
  ['the first region of the level if a stored code no longer exists', ['23', '2399', '230625'], ['23', '2301', '230102']],
  ['a region with fewer levels', ['44'], ['44', '4419', '']],
])('selects %s when the lists open', async (_case, initialRegions, expectedCodes) => {
  const regions = useRegionLevels(3, { load })
  await regions.open(initialRegions)
  expect(getChosenCodes(regions)).toEqual(expectedCodes)
  expect(regions.loading.value).toBe(false)
})

it('a choice clears the levels below it at once, and keeps those above', async () => {
  const regions = useRegionLevels(3, { load })
  await regions.open(['23', '2301', '230103'])
  const loaded = regions.choose(1, '2306')
  // Checked before awaiting, because `choose` replaces the lists synchronously and only then waits
  // for the districts.
  expect(getChosenCodes(regions)).toEqual(['23', '2306', ''])
  expect(regions.loading.value).toBe(true)
  await loaded
  expect(getChosenCodes(regions)).toEqual(['23', '2306', '230624'])
})

it('a late response to an earlier choice is ignored', async () => {
  const regions = useRegionLevels(3, { load })
  await regions.open()
  let respond = () => {}
  // Holds back the cities of 44 until `respond` is called, after the choice of 23 has finished
  // loading. They then go into the object of the earlier call, which is no longer displayed.
  load.mockImplementationOnce((code) => new Promise((resolve) => (respond = () => resolve(createRegions(code)))))
  const slowChoice = regions.choose(0, '44')
  await regions.choose(0, '23')
  respond()
  await slowChoice
  expect(getChosenCodes(regions)).toEqual(['23', '2301', '230102'])
})

it('retry continues with the level that failed to load', async () => {
  const regions = useRegionLevels(3, { load })
  // The provinces load, then the cities of 23 fail. The retry keeps the first level and the
  // initial regions, so it requests 23 again but not the provinces.
  load.mockImplementationOnce(async (code) => createRegions(code)).mockRejectedValueOnce(new Error('offline'))
  await regions.open(['23', '2306', '230625'])
  expect(regions.error.value).toBeInstanceOf(Error)
  expect(getChosenCodes(regions)).toEqual(['23', '', ''])
  await regions.retry()
  expect(regions.error.value).toBeUndefined()
  expect(getChosenCodes(regions)).toEqual(['23', '2306', '230625'])
  expect(load.mock.calls.map(([code]) => code)).toEqual(['', '23', '23', '2306'])
})

it('without preselect, the next level is only loaded after a choice', async () => {
  const regions = useRegionLevels(3, { load, preselect: false })
  // The second name matches no city, so loading stops there and the stored district is never
  // looked up.
  await regions.open(['地区23', '别的市', '地区230102'])
  expect(getChosenCodes(regions)).toEqual(['23', '', ''])
  expect(regions.levels.value).toHaveLength(2)
  await regions.choose(1, '2306')
  expect(regions.levels.value[2].entries).toHaveLength(2)
  expect(getChosenCodes(regions)).toEqual(['23', '2306', ''])
})
