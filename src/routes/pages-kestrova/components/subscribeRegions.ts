import { getSubscribeAddress } from '@/api/kestrova'
import type { LoadRegions } from '@/composables/useRegionLevels'
import { listToShow } from '@/utils/replies'

/** Loads the regions whose spot price can be protected, for the region picker. `code` is the region's id, not an official code. */
export const fetchSubscribeRegions: LoadRegions = async (regionId, level) => {
  const places = listToShow(await getSubscribeAddress({ level: level + 1, regionId }))
  return places.map(({ provinceId, provinceName, cityId, cityName, areaId, areaName }) => {
    const [id, name] = [
      [provinceId, provinceName],
      [cityId, cityName],
      [areaId, areaName],
    ][level]
    return { code: String(id ?? ''), name: String(name ?? '') }
  })
}
