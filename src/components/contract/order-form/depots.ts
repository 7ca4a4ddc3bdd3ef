import { getWarehouseByCompanyId, getWarehousesByCompanyId } from '@/api/summerOrder'
import type { OfferedOrderDetail } from '@/api/summerOrder'
import { sub } from '@/utils/decimal'
import { listToShow } from '@/utils/replies'

/** A depot where a summer order can be signed, at a fixed price or at one that follows the futures. */
export interface OrderDepot {
  id: string
  name: string
  address?: string
  /** Yuan per tonne. */
  price?: number
  /** Tonnes that the depot still accepts. Undefined with a futures price, because then the futures contract sets the limit. */
  remainingTonnes?: number
  extendInfo?: string
}

export const hasFuturesPrice = ({ isSummerFuturePrice }: OfferedOrderDetail) => Number(isSummerFuturePrice) === 1

async function fetchFixedPriceDepots(query: Parameters<typeof getWarehouseByCompanyId>[0]): Promise<OrderDepot[]> {
  const depots = listToShow(await getWarehouseByCompanyId(query))
  return depots.map(({ warehouseName: name, warehouseAddress: address, summerSpotPrice: price, ...depot }) => ({
    id: depot.id,
    name,
    address,
    price,
    remainingTonnes: sub(depot.maxContractQuantity ?? 0, depot.contractedQuantity ?? 0),
    extendInfo: depot.extendInfo,
  }))
}

async function fetchFuturesDepots(rule: OfferedOrderDetail): Promise<OrderDepot[]> {
  const depots = listToShow(await getWarehousesByCompanyId({ companyId: rule.returnCompanyId, orderRuleId: rule.id }))
  return depots.map(({ id, name, detailAddress: address, summerSpotPrice: price, extendInfo }) => ({
    id,
    name,
    address,
    price,
    extendInfo,
  }))
}

/** Fetches the depots where an order can be signed. With `onlyWithPrice`, only those with a price for this order. */
export function fetchOrderDepots(rule: OfferedOrderDetail, onlyWithPrice: boolean): Promise<OrderDepot[]> {
  if (hasFuturesPrice(rule)) return fetchFuturesDepots(rule)
  const { grainCategoryName: grainVariety, returnCompanyId: platformId, id } = rule
  return fetchFixedPriceDepots({ grainVariety, platformId, ...(onlyWithPrice && { id }) })
}
