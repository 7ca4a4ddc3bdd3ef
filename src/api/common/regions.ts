import { getRegions } from '@/api/basics'
import type { Region, RegionCodes, RegionFields } from '@/api/basics'
import { listOrEmpty, listToShow } from '@/utils/replies'

export const noRegion: Region = { code: '', name: '' }

/** Where an address begins for somebody who has none yet: province, city, district. */
export const defaultRegionCodes = ['1400000000000000468', '1400000000000000550', '1400000000000000551']

const known = new Map<string, Promise<Region[]>>()

/** The only level that a place may do without, however that is said. */
export const VILLAGE_LEVEL = 4

/**
 * The places right under one, or the provinces; `level` counts from those. They don't change while the app runs: each list is
 * asked for once, and again where it was refused or empty.
 */
export function fetchSubregions(code = '', level = code ? VILLAGE_LEVEL : 0): Promise<Region[]> {
  let list = known.get(code)
  if (!list) {
    list = getRegions(code).then((reply) => {
      const regions = level < VILLAGE_LEVEL ? listToShow(reply) : listOrEmpty(reply)
      if (!regions.length) known.delete(code)
      if (!regions.length && !code) throw reply
      return regions.map((region) => ({ ...region, code: String(region.code) }))
    })
    known.set(code, list)
    list.catch(() => known.delete(code))
  }
  return list
}

type Codes = (string | number | null | undefined)[]

/** The place that one of the stored codes stands for; an empty one if it isn't known (any more). */
export async function findRegion(codes: Codes, level: number): Promise<Region> {
  const code = String(codes[level] || '')
  const above = level ? String(codes[level - 1] || '') : ''
  if (!code || (level && !above)) return noRegion
  return (await fetchSubregions(above, level)).find((region) => region.code === code) ?? noRegion
}

/** All of them, from the province down. One that can't be looked up keeps its code. */
export const findRegions = (codes: Codes): Promise<Region[]> =>
  Promise.all(codes.map((code, level) => findRegion(codes, level).catch(() => ({ code: String(code || ''), name: '' }))))

/** The field names of a record's place, from the province down. */
const levels = ['province', 'city', 'district', 'street', 'village'] as const

export const getRegionCodes = (record: RegionFields): string[] => levels.map((level) => String(record[`${level}Code`] ?? ''))

/** A place as records keep it, from the value of `ProvinceCityArea`: the codes, then the names. Those that were stored without names get them. */
export async function toRegionFields(value: string[]): Promise<RegionCodes & RegionFields> {
  const codes = levels.map((_, level) => value[level] ?? '')
  const known = value.slice(levels.length)
  const names = known.some(Boolean) ? known : (await findRegions(codes)).map(({ name }) => name)
  const fields = levels.flatMap((level, place) => [
    [`${level}Code`, codes[place]],
    // A name that can't be looked up stays as it is stored.
    [`${level}Name`, names[place] || (codes[place] ? undefined : '')],
  ])
  return Object.fromEntries(fields)
}
