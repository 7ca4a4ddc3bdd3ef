import { Cancelled } from '@/utils/cancelled'
import { vendorPlugin } from './vendorPlugins'
import type { MapPlace } from './vendorPlugins'

/** Opens a map on which the user points out a place. */
export async function chooseMapPlace(): Promise<MapPlace> {
  const { place } = await vendorPlugin('MapView').choosePlace()
  if (!place) throw new Cancelled()
  return place
}
