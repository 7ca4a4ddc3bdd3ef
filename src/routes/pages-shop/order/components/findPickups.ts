import { queryOrderAndPickupInfo } from '@/api/farmerGoods'
import type { PickupDetail, PickupOrder, PickupPage } from '@/api/farmerGoods'
import { requireFound, okData } from '@/utils/replies'
import { sameId } from '@/utils/sameId'
import { getPickups } from './pickups'

/** Returns the rows of a page, which are in one of three fields. */
export const getRows = ({ records, list, result }: PickupPage): PickupOrder[] => {
  const rows = [records, list, result].find((rows) => rows?.length)
  return Array.isArray(rows) ? rows : []
}

/** Page size of the request. Orders beyond it are not found. */
const MAX_ORDERS = 200

/** Refetches the pickups of an order, to find out whether a change succeeded. */
export async function findPickups(orderId: string): Promise<PickupDetail[]> {
  const page = okData(await queryOrderAndPickupInfo({ page: { pageNo: 1, pageSize: MAX_ORDERS } }))
  // If the reply lacks the order, its pickups are unknown. Returning none would look like a successful deletion.
  return getPickups(requireFound(getRows(page ?? {}).find(({ id }) => sameId(id, orderId))))
}
