import { Cancelled } from '@/utils/cancelled'
import { makerPlugin } from './makerPlugins'
import type { MapPlace } from './makerPlugins'

/** Opens a map on which the user points out a place. */
export async function chooseMapPlace(): Promise<MapPlace> {
  const { place } = await makerPlugin('MapView').choosePlace()
  if (!place) throw new Cancelled()
  return place
}
