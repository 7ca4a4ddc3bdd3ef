import { getRegions } from '@/api/basics'
import type { Region, RegionCodes, RegionFields } from '@/api/basics'
import { listOrEmpty, listToShow } from '@/utils/replies'

export const noRegion: Region = { code: '', name: '' }

/** Preselected in the address form of a user without an address: province, city, district. */
export const defaultRegionCodes = ['1400000000000000468', '1400000000000000550', '1400000000000000551']

const cache = new Map<string, Promise<Region[]>>()

/** Index of the village level. Only here may a region have no subregions: then the backend returns an empty list or a refusal. */
export const VILLAGE_LEVEL = 4

/**
 * Fetches the regions directly below `code`, or the provinces without a code. `level` is their level; provinces are 0. Lists are
 * cached while the app runs, except empty and refused ones.
 */
export function fetchSubregions(code = '', level = code ? VILLAGE_LEVEL : 0): Promise<Region[]> {
  let list = cache.get(code)
  if (!list) {
    list = getRegions(code).then((reply) => {
      const regions = level < VILLAGE_LEVEL ? listToShow(reply) : listOrEmpty(reply)
      if (!regions.length) cache.delete(code)
      if (!regions.length && !code) throw reply
      return regions.map((region) => ({ ...region, code: String(region.code) }))
    })
    cache.set(code, list)
    list.catch(() => cache.delete(code))
  }
  return list
}

type Codes = (string | number | null | undefined)[]

/** The region of `codes[level]`, or `noRegion` if the backend doesn't have this code. */
export async function findRegion(codes: Codes, level: number): Promise<Region> {
  const code = String(codes[level] || '')
  const parentCode = level ? String(codes[level - 1] || '') : ''
  if (!code || (level && !parentCode)) return noRegion
  return (await fetchSubregions(parentCode, level)).find((region) => region.code === code) ?? noRegion
}

/** The regions of all codes, from the province down. If a request fails, the region has its code but no name. */
export const findRegions = (codes: Codes): Promise<Region[]> =>
  Promise.all(codes.map((code, level) => findRegion(codes, level).catch(() => ({ code: String(code || ''), name: '' }))))

/** Prefixes of a record's region fields (provinceCode, provinceName, …), from the province down. */
const levels = ['province', 'city', 'district', 'street', 'village'] as const

export const getRegionCodes = (record: RegionFields): string[] => levels.map((level) => String(record[`${level}Code`] ?? ''))

/**
 * Converts the value of `ProvinceCityArea` (five codes, then five names) to the fields of a record. If the value has no names, they
 * are fetched.
 */
export async function toRegionFields(value: string[]): Promise<RegionCodes & RegionFields> {
  const codes = levels.map((_, level) => value[level] ?? '')
  const givenNames = value.slice(levels.length)
  const names = givenNames.some(Boolean) ? givenNames : (await findRegions(codes)).map(({ name }) => name)
  const fields = levels.flatMap((level, index) => [
    [`${level}Code`, codes[index]],
    // undefined leaves the stored name unchanged if it couldn't be fetched.
    [`${level}Name`, names[index] || (codes[index] ? undefined : '')],
  ])
  return Object.fromEntries(fields)
}
