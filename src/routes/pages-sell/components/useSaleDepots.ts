// Depots that accept a variety: first those to which the seller still has to deliver grain under a contract, then all others.
import { getWarehouse } from '@/api/saleBook'
import type { SaleDepot } from '@/api/saleBook'
import { fetchSubregions } from '@/api/common/regions'
import { useLoad } from '@/composables/useLoad'
import { useHomeStore } from '@/store/home.store'
import { useUserStore } from '@/store/user.store'
import { recordToShow } from '@/utils/replies'

/** Id of the variety that applies until the seller has chosen another. */
const CORN = 5

export interface DepotFilter {
  grainCategoryId?: number
  /** Part of a depot's name. */
  name: string
}

function sortOwnDistrictFirst(depots: SaleDepot[], district?: string): SaleDepot[] {
  if (!district) return depots
  const isInDistrict = ({ detailAddress }: SaleDepot) => !!detailAddress?.includes(district)
  return [...depots.filter(isInDistrict), ...depots.filter((depot) => !isInDistrict(depot))]
}

/** Name of the seller's district. Without it, the depots stay in the backend's order. */
async function fetchOwnDistrict(): Promise<string | undefined> {
  const { cityCode, districtCode } = await useUserStore().awaitUserInfo()
  if (!cityCode || !districtCode) return undefined
  const districts = await fetchSubregions(cityCode).catch(() => [])
  return districts.find(({ code }) => code === districtCode)?.name
}

export const useSaleDepots = (getFilter: () => DepotFilter) =>
  useLoad(async () => {
    const { grainCategoryId = CORN, name } = getFilter()
    const { longitude, latitude } = useHomeStore().location
    const isLocated = !!longitude && !!latitude
    const { userId: farmerId = '' } = await useUserStore().awaitUserInfo()
    const reply = await getWarehouse({ grainCategoryCode: grainCategoryId, farmerId, ...(isLocated && { longitude, latitude }) })
    const { basisVqWarehouseGrainDTOList: contractDepots, vqWarehouseGrainDTOList: otherDepots } = recordToShow(reply) ?? {}
    const filterByName = (depots?: SaleDepot[] | null) => (depots ?? []).filter((depot) => !name || depot.name?.includes(name))
    const ownDistrict = isLocated || contractDepots?.length ? undefined : await fetchOwnDistrict()
    return { contractDepots: filterByName(contractDepots), otherDepots: sortOwnDistrictFirst(filterByName(otherDepots), ownDistrict) }
  })
