import { signOrderCheck } from '@/api/order'
import { summerOrderSubmit } from '@/api/summerOrder'
import type { OrderForm } from '@/api/summerOrder'
import { useCommitment } from '@/composables/useCommitment'
import { reLaunch } from '@/navigation'
import type { PageRoute } from '@/navigation'
import { alert } from '@/utils/feedback'
import { requireFound, okData } from '@/utils/replies'

/** Submits an order, then shows it with `open`. If the response with the order's id was lost, opens `fallbackRoute`. */
export const useSubmitOrder = (fallbackRoute: PageRoute, open: (orderId: string) => unknown) =>
  useCommitment({
    key: 'submitOrder',
    action: '提交订单',
    resultPageTitle: '我要卖粮',
    nextStep: () => '签署合同',
    subjectId: ({ ruleId }) => ruleId,
    // Two submissions with different price configurations are the same order: the depot's price may have changed.
    getInputToCompare: (order) => ({ ...order, summerInStockConfigId: '', basisDiffConfigId: '' }),
    send: (order: OrderForm) => summerOrderSubmit(order),
    // An order rule allows only one order at a time. So if the backend allows no further order, it has accepted this one.
    findResult: async ({ ruleId }) => {
      const isOrderAllowed = requireFound(okData(await signOrderCheck(ruleId)))
      return !isOrderAllowed
    },
    onSuccess: async (orderId) => {
      if (orderId && orderId !== true) return open(orderId)
      await alert('您的订单已经提交成功，请到“我要卖粮”签署合同')
      return reLaunch(fallbackRoute)
    },
  })
