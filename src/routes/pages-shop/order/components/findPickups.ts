import { queryOrderAndPickupInfo } from '@/api/farmerGoods'
import type { PickupDetail, PickupOrder, PickupPage } from '@/api/farmerGoods'
import { requireFound, okData } from '@/utils/replies'
import { sameId } from '@/utils/sameId'
import { getPickups } from './pickups'

/** Returns the orders in a reply of the paged order list. The backend sends them in one of three fields. */
export const getOrders = ({ records, list, result }: PickupPage): PickupOrder[] => {
  const rows = [records, list, result].find((rows) => rows?.length)
  return Array.isArray(rows) ? rows : []
}

/** `findPickups` searches only the first orders of the list, up to this number. */
const MAX_ORDERS = 200

/** Refetches the pickups of an order, to find out whether a change succeeded. */
export async function findPickups(orderId: string): Promise<PickupDetail[]> {
  const page = okData(await queryOrderAndPickupInfo({ page: { pageNo: 1, pageSize: MAX_ORDERS } }))
  // Throw if the reply lacks the order. An empty list of pickups would look like a successful deletion.
  return getPickups(requireFound(getOrders(page ?? {}).find(({ id }) => sameId(id, orderId))))
}
