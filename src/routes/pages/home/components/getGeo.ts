import type { Position } from '@/api/home'
import { delay } from '@/utils/delay'

interface GeocoderReply {
  /** "0" means success. */
  status: string
  result: { addressComponent: { province: string; city: string; county: string } }
}

const TIMEOUT_MS = 10_000

/**
 * Returns the names of a position's province, city and district, or nothing if the geocoder fails or takes too long.
 * Doesn't use the app's request client, because that would send the session token to the geocoder, a public service.
 */
export async function getGeo({ longitude, latitude }: Position): Promise<string[] | undefined> {
  const position = `{'lon':${longitude},'lat':${latitude},'ver':1}`
  const { VITE_GEOCODER: base, VITE_GEOCODER_KEY: key } = import.meta.env
  const request = fetch(`${base}geocoder?postStr=${position}&type=geocode&tk=${key}`)
  const reply = await Promise.race([request.then((response): Promise<GeocoderReply> => response.json()), delay(TIMEOUT_MS)])
  if (reply?.status !== '0') return undefined
  const { province, city, county } = reply.result.addressComponent
  return [province, city, county]
}
