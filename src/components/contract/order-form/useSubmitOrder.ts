import { NoAnswer } from '@/api/common/request'
import { signOrderCheck } from '@/api/order'
import { summerOrderSubmit } from '@/api/summerOrder'
import type { OrderForm } from '@/api/summerOrder'
import { reLaunch, useIsOnTop } from '@/navigation'
import type { PageRoute } from '@/navigation'
import { alert, toast, underLoading } from '@/utils/feedback'
import { dataOf, isOk } from '@/utils/isOk'

/**
 * Sends an order and gives its id, or nothing when it was refused, which is told. After a lost answer nobody knows
 * whether there is an order: before the next try the backend is asked, and `home` shows the one that is there.
 */
export function useSubmitOrder(home: PageRoute) {
  const isOnTop = useIsOnTop()
  let answerLost = false

  return async (order: OrderForm): Promise<string | undefined> => {
    if (answerLost && !dataOf(await underLoading(() => signOrderCheck(order.ruleId)))) {
      await alert('您的订单已经提交成功，请到“我要卖粮”签署合同')
      if (isOnTop()) await reLaunch(home)
      return undefined
    }
    try {
      const reply = await underLoading(() => summerOrderSubmit(order))
      answerLost = false
      if (isOk(reply) && reply.data) return reply.data
      toast(reply.message)
    } catch (error) {
      answerLost = error instanceof NoAnswer
      throw error
    }
  }
}
