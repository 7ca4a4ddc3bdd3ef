// Requests and navigation that the pages of the simulated orders share.
import { getOrderList } from '@/api/mockOrder'
import type { MockOrder } from '@/api/mockOrder'
import { redirectTo } from '@/navigation'
import { toast } from '@/utils/feedback'
import { okList } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

export const fetchOrders = async (): Promise<MockOrder[]> => okList(await getOrderList())

/** After a lost response, tells whether the request succeeded: each request changes the status of the simulated order. */
export async function hasLeftStatus(status: MockOrder['status'], id?: string): Promise<boolean> {
  const currentOrder = (await fetchOrders()).find((order) => sameId(order.id, id))
  return !!currentOrder && currentOrder.status !== status
}

/** Shows the message and returns to the list of orders, which shows the new status. */
export function showSuccess(text: string): Promise<void> {
  toast(text, 2500, 'success')
  return redirectTo('/pages-autumn-order/mock-order/index')
}
