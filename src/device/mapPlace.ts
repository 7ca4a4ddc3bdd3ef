import { Cancelled } from '@/utils/cancelled'
import { getVendorPlugin } from './vendorPlugins'
import type { MapPlace } from './vendorPlugins'

/** Lets the user choose a place on a map. Rejects with `Cancelled` if the user closes the map. */
export async function chooseMapPlace(): Promise<MapPlace> {
  const { place } = await getVendorPlugin('MapView').choosePlace()
  if (!place) throw new Cancelled()
  return place
}
