// What a seller takes back or puts off. Each asks first, tells what came of it, and is true when it was accepted.
import type { Reply } from '@/api/common/request'
import { applyDelay, cancelFuturesPricing } from '@/api/futures'
import { postRefuseOrCancel } from '@/api/order'
import { confirm, toast, underLoading } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'

async function askAndSend(question: string, send: () => Promise<Reply<unknown>>, done?: string): Promise<boolean> {
  if (!(await confirm({ content: question }))) return false
  const reply = await underLoading(send)
  toast(isOk(reply) ? (done ?? reply.message) : reply.message)
  return isOk(reply)
}

/** An order that isn't signed yet. */
export const cancelOrder = async ({ orderId }: { orderId?: string }, question: string): Promise<boolean> =>
  !!orderId && askAndSend(question, () => postRefuseOrCancel(orderId))

/** An order to price that isn't carried out yet. */
export const revokePricing = async ({ pricingNumber }: { pricingNumber?: string }, question: string): Promise<boolean> =>
  !!pricingNumber && askAndSend(question, () => cancelFuturesPricing({ pricingNumber }))

/** The delivery date of a futures contract. */
export async function delayDelivery({ contractNumber }: { contractNumber?: string }): Promise<boolean> {
  if (contractNumber) return askAndSend('是否确认延期交货', () => applyDelay({ applicantType: 0, contractNumber }), '操作成功')
  toast('参数异常')
  return false
}
