import type { Position } from '@/api/home'
import { delay } from '@/utils/delay'

interface Answer {
  /** "0": found. */
  status: string
  result: { addressComponent: { province: string; city: string; county: string } }
}

const PATIENCE = 10_000

/**
 * The names of the province, city and district of a position; nothing when they can't be told, or not in time.
 * The geocoder is a public service, so nothing of the session goes there.
 */
export async function getGeo({ longitude, latitude }: Position): Promise<string[] | undefined> {
  const place = `{'lon':${longitude},'lat':${latitude},'ver':1}`
  const { VITE_GEOCODER: base, VITE_GEOCODER_KEY: key } = import.meta.env
  const lookup = fetch(`${base}geocoder?postStr=${place}&type=geocode&tk=${key}`)
  const answer = await Promise.race([lookup.then((reply): Promise<Answer> => reply.json()), delay(PATIENCE)])
  if (answer?.status !== '0') return undefined
  const { province, city, county } = answer.result.addressComponent
  return [province, city, county]
}
