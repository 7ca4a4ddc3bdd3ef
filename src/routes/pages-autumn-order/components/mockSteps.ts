// The steps of a simulated order, as its pages share them.
import { getOrderList } from '@/api/mockOrder'
import type { MockOrder } from '@/api/mockOrder'
import { redirectTo } from '@/navigation'
import { toast } from '@/utils/feedback'
import { okList } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

export const orders = async (): Promise<MockOrder[]> => okList(await getOrderList())

/** Whether a step was taken whose answer was lost: the order has left the status before it. */
export async function hasLeft(status: MockOrder['status'], id?: string): Promise<boolean> {
  const order = (await orders()).find((one) => sameId(one.id, id))
  return !!order && order.status !== status
}

/** The game's home shows what has become of the order. */
export function showStep(text: string): Promise<void> {
  toast(text, 2500, 'success')
  return redirectTo('/pages-autumn-order/mock-order/index')
}
