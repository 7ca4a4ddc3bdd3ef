// Actions of a pricing order, shared by the pages that show it.
import { checkFuturesPriceSettlement } from '@/api/futures'
import type { PricingOrder } from '@/api/futures'
import { canFuturesPricing } from '@/flows/canFuturesPricing'
import { useOrderActions } from '@/flows/useOrderActions'
import { navigateTo, useIsCurrentPage } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { SettlementMethod } from '@/utils/enums'
import { alert, toast, withSpinner } from '@/utils/feedback'
import { isSuccess } from '@/utils/isOk'
import { failureText } from '@/utils/showFailure'

/** Whether the seller can't change the order, because staff placed it or it is executed automatically. */
export const isUnchangeable = ({ valueType, pricingMethod }: PricingOrder): boolean =>
  Number(valueType) === 1 || Number(pricingMethod) === 2

/** Opens the settlement of a pricing order that has reached its price, if the backend allows it. */
export function useSettlePricing() {
  const isCurrentPage = useIsCurrentPage()
  return clickOnce(async ({ pricingNumber, associatedContractNumber: contractNumber }: PricingOrder) => {
    const reply = await withSpinner(() => checkFuturesPriceSettlement({ pricingNumber }))
    if (!isSuccess(reply)) return alert(failureText(reply))
    if (isCurrentPage()) await navigateTo('/pages-settlement/settle-3/offer/settle', { pricingNumber, contractNumber })
  })
}

/** Calls `refresh` after each attempt to revoke an order, with the error if the attempt failed. */
export function usePricingActions(contractNumber: string, refresh: (failure?: unknown) => unknown) {
  const isCurrentPage = useIsCurrentPage()
  const { revokePricing } = useOrderActions({ refresh })

  return {
    /** Opens the form for changing the target price of an order. Pass `redirectTo` as `open` to replace the current page. */
    modify: clickOnce(async (pricing: PricingOrder, settlementType = pricing.settlementType, open: typeof navigateTo = navigateTo) => {
      if (!(await canFuturesPricing())) return
      if (Number(pricing.valueType) === 1) return toast('当前数据无法进行修改！')
      const { pricingNumber, pricingPrice, associatedDeliveryNumber = '', type } = pricing
      if (!isCurrentPage() || !pricingNumber || !contractNumber) return
      const order = { contractNumber, pricingNumber, pricingPrice }
      if (Number(settlementType) !== SettlementMethod.summerFutures) return open('/pages-settlement/settle-3/offer/apply', order)
      const summerQuery = { associatedDeliveryNumber, operationType: 1, type: associatedDeliveryNumber ? 1 : type || 2 }
      return open('/pages-settlement/settle-3/offer/apply-for-summer-futures', { ...order, ...summerQuery })
    }),

    revoke: clickOnce(async ({ pricingNumber, valueType }: PricingOrder) => {
      if (!(await canFuturesPricing())) return
      if (Number(valueType) === 1) return toast('当前数据无法进行撤销！')
      await revokePricing({ pricingNumber, associatedContractNumber: contractNumber }, '确认要撤销当前点价信息吗？')
    }),

    settle: useSettlePricing(),
  }
}
