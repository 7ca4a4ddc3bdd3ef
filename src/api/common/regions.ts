import { getRegions } from '@/api/basics'
import type { Region, RegionCodes, RegionFields } from '@/api/basics'
import { listOrEmpty, listToShow } from '@/utils/replies'

export const noRegion: Region = { code: '', name: '' }

/** Codes of the province, city and district that the address form preselects if the user has no address yet. */
export const defaultRegionCodes = ['1400000000000000468', '1400000000000000550', '1400000000000000551']

const subregionCache = new Map<string, Promise<Region[]>>()

/** Level of the villages; provinces have level 0. For a town without villages, the backend returns an empty list or refuses. */
export const VILLAGE_LEVEL = 4

/**
 * Fetches the regions directly below `code`, or the provinces if there is no code. `level` is the level of the fetched regions: 0 for
 * provinces, 4 for villages. Lists are cached while the app runs, except empty ones.
 */
export function fetchSubregions(code = '', level = code ? VILLAGE_LEVEL : 0): Promise<Region[]> {
  let subregions = subregionCache.get(code)
  if (!subregions) {
    subregions = getRegions(code).then((reply) => {
      const regions = level < VILLAGE_LEVEL ? listToShow(reply) : listOrEmpty(reply)
      if (!regions.length) subregionCache.delete(code)
      if (!regions.length && !code) throw reply
      return regions.map((region) => ({ ...region, code: String(region.code) }))
    })
    subregionCache.set(code, subregions)
    subregions.catch(() => subregionCache.delete(code))
  }
  return subregions
}

type PlaceCodes = (string | number | null | undefined)[]

/** Returns the region with the code `codes[level]`, or `noRegion` if the backend doesn't know this code. */
export async function findRegion(codes: PlaceCodes, level: number): Promise<Region> {
  const code = String(codes[level] || '')
  const parentCode = level ? String(codes[level - 1] || '') : ''
  if (!code || (level && !parentCode)) return noRegion
  return (await fetchSubregions(parentCode, level)).find((region) => region.code === code) ?? noRegion
}

/** Returns a place's province, city, district, town and village. If a request fails, that region's name is empty. */
export const findRegions = (codes: PlaceCodes): Promise<Region[]> =>
  Promise.all(codes.map((code, level) => findRegion(codes, level).catch(() => ({ code: String(code || ''), name: '' }))))

/** Levels as they appear in the names of a record's fields, such as `provinceCode` and `provinceName`. */
const levels = ['province', 'city', 'district', 'street', 'village'] as const

export const getRegionCodes = (record: RegionFields): string[] => levels.map((level) => String(record[`${level}Code`] ?? ''))

/**
 * Converts the value of the `ProvinceCityArea` component (five codes, then five names) to the fields of a record. If the value has no
 * names, fetches them.
 */
export async function toRegionFields(value: string[]): Promise<RegionCodes & RegionFields> {
  const codes = levels.map((_, level) => value[level] ?? '')
  const givenNames = value.slice(levels.length)
  const names = givenNames.some(Boolean) ? givenNames : (await findRegions(codes)).map(({ name }) => name)
  const fields = levels.flatMap((level, index) => [
    [`${level}Code`, codes[index]],
    // If the name couldn't be fetched, undefined keeps the name that the backend has stored.
    [`${level}Name`, names[index] || (codes[index] ? undefined : '')],
  ])
  return Object.fromEntries(fields)
}
