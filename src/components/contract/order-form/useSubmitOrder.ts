import { signOrderCheck } from '@/api/order'
import { summerOrderSubmit } from '@/api/summerOrder'
import type { OrderForm } from '@/api/summerOrder'
import { useCommitment } from '@/composables/useCommitment'
import { reLaunch } from '@/navigation'
import type { PageRoute } from '@/navigation'
import { alert } from '@/utils/feedback'
import { requireFound, okData } from '@/utils/replies'

/** Sends an order. `open` shows the new one by its id, `home` one whose answer was lost. */
export const useSubmitOrder = (home: PageRoute, open: (orderId: string) => unknown) =>
  useCommitment({
    key: 'submitOrder',
    action: '提交订单',
    resultPage: '我要卖粮',
    subjectId: ({ ruleId }) => ruleId,
    // The depot's price may have moved.
    compareBy: (order) => ({ ...order, summerInStockConfigId: '', basisDiffConfigId: '' }),
    send: (order: OrderForm) => summerOrderSubmit(order),
    // Only one order can be signed under a rule at a time: where no other may be, this one is there.
    findResult: async ({ ruleId }) => {
      const mayOrder = requireFound(okData(await signOrderCheck(ruleId)))
      return !mayOrder
    },
    onSuccess: async (orderId) => {
      if (orderId && orderId !== true) return open(orderId)
      await alert('您的订单已经提交成功，请到“我要卖粮”签署合同')
      return reLaunch(home)
    },
  })
