import { queryOrderAndPickupInfo } from '@/api/farmerGoods'
import type { PickupDetail, PickupOrder, PickupPage } from '@/api/farmerGoods'
import { requireFound, okData } from '@/utils/replies'
import { sameId } from '@/utils/sameId'
import { pickupsOf } from './pickups'

/** The rows of a page, under whichever name they come. */
export const rowsOf = ({ records, list, result }: PickupPage): PickupOrder[] => {
  const rows = [records, list, result].find((rows) => rows?.length)
  return Array.isArray(rows) ? rows : []
}

const LOOKED_AT = 200

/** The pickups of an order as they are now, to see what has become of a change. */
export async function findPickups(orderId: string): Promise<PickupDetail[]> {
  const page = okData(await queryOrderAndPickupInfo({ page: { pageNo: 1, pageSize: LOOKED_AT } }))
  // An answer without the order doesn't say that it has no pickups.
  return pickupsOf(requireFound(rowsOf(page ?? {}).find(({ id }) => sameId(id, orderId))))
}
