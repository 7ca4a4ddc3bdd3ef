// The depots that take a variety: those that still wait for the seller's grain, then all others.
import { getWarehouse } from '@/api/saleBook'
import type { SaleDepot } from '@/api/saleBook'
import { fetchSubregions } from '@/api/common/regions'
import { useLoad } from '@/composables/useLoad'
import { useHomeStore } from '@/store/home.store'
import { useUserStore } from '@/store/user.store'
import { recordToShow } from '@/utils/replies'

/** What a seller brings who hasn't said so yet. */
const CORN = 5

export interface DepotQuestion {
  grainCategoryId?: number
  /** Part of a depot's name. */
  name: string
}

/** Depots in the seller's own district come first. */
function nearFirst(depots: SaleDepot[], district?: string): SaleDepot[] {
  if (!district) return depots
  const isNear = ({ detailAddress }: SaleDepot) => !!detailAddress?.includes(district)
  return [...depots.filter(isNear), ...depots.filter((depot) => !isNear(depot))]
}

/** Without it the depots come as the backend has put them. */
async function ownDistrict(): Promise<string | undefined> {
  const { cityCode, districtCode } = await useUserStore().awaitUserInfo()
  if (!cityCode || !districtCode) return undefined
  const districts = await fetchSubregions(cityCode).catch(() => [])
  return districts.find(({ code }) => code === districtCode)?.name
}

export const useSaleDepots = (question: () => DepotQuestion) =>
  useLoad(async () => {
    const { grainCategoryId = CORN, name } = question()
    const { longitude, latitude } = useHomeStore().location
    const isLocated = !!longitude && !!latitude
    const { userId: farmerId = '' } = await useUserStore().awaitUserInfo()
    const reply = await getWarehouse({ grainCategoryCode: grainCategoryId, farmerId, ...(isLocated && { longitude, latitude }) })
    const { basisVqWarehouseGrainDTOList: waiting, vqWarehouseGrainDTOList: others } = recordToShow(reply) ?? {}
    const named = (depots?: SaleDepot[] | null) => (depots ?? []).filter((depot) => !name || depot.name?.includes(name))
    return {
      waiting: named(waiting),
      others: nearFirst(named(others), isLocated || waiting?.length ? undefined : await ownDistrict()),
    }
  })
