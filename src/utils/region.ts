import { getRegions } from '@/api/common'
import type { Region } from '@/api/common'

export const nowhere: Region = { code: '', name: '' }

/** Where an address begins for somebody who has none yet: province, city, district. */
export const defaultRegion = ['1400000000000000468', '1400000000000000550', '1400000000000000551']

const known = new Map<string, Promise<Region[]>>()

/** The places right under one, or the provinces. They don't change while the app runs: each list is asked for once. */
export function regionsUnder(code = ''): Promise<Region[]> {
  let list = known.get(code)
  if (!list) {
    list = getRegions(code).then((reply) => {
      if (!reply.data) throw reply
      return reply.data
    })
    known.set(code, list)
    list.catch(() => known.delete(code))
  }
  return list
}

/** The places that stored codes stand for, from the province down; an empty one for a code that isn't known (any more). */
export function regionsOf(codes: (string | number | null | undefined)[]): Promise<Region[]> {
  const texts = codes.map((code) => String(code || ''))
  return Promise.all(
    texts.map(async (code, level) => {
      const above = level ? texts[level - 1] : ''
      if (!code || (level && !above)) return nowhere
      return (await regionsUnder(above)).find((region) => region.code === code) ?? nowhere
    }),
  )
}
