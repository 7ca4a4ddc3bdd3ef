import type { Reply } from '@/api/common/request'
import type { NewContract } from '@/api/futures'
import { useCommitment } from '@/composables/useCommitment'
import { reLaunch, redirectTo } from '@/navigation'
import type { PageRoute } from '@/navigation'
import { alert } from '@/utils/feedback'
import { alertRefusal } from '@/utils/showFailure'

interface PricingTerms {
  codeList: string[]
  basePrice?: string
  endDate?: string
  underlyingCode?: string
}

interface PurchaseOptions<Terms> {
  /** Returns the terms at the moment when the user confirms the purchase. */
  terms: () => Terms
  send: (terms: Terms) => Promise<Reply<NewContract>>
  /** Whether the purchase succeeded, if its response was lost. */
  isBought: () => Promise<boolean>
  /** The result page, and the `type` with which it opens. */
  resultPage: PageRoute
  resultType: number
  /** Shows a refusal in a dialog, which stays until the user closes it. */
  alertsRefusal?: boolean
}

/** Buys a second pricing, or a longer period for it, and opens the result page, from which the contract is signed. */
export function useSecondPricing<Terms extends PricingTerms>({
  terms,
  send,
  isBought,
  resultPage,
  resultType,
  alertsRefusal,
}: PurchaseOptions<Terms>) {
  const buy = useCommitment({
    key: 'buySecondPricing',
    action: '申购',
    resultPage: '我要卖粮',
    subjectId: ({ codeList }) => codeList,
    // The other terms change with the market, so they don't identify the purchase.
    compareBy: ({ basePrice, endDate, underlyingCode }) => [basePrice, endDate, underlyingCode],
    send,
    findResult: isBought,
    onSuccess: async (contractInfo) => {
      if (contractInfo && typeof contractInfo === 'object') return redirectTo(resultPage, { type: resultType, contractInfo })
      // The start page has a card from which the user can sign the contract.
      await alert('您已经申购成功，请到“我要卖粮”签署合同')
      return reLaunch('/pages-autumn-order/autumn-order/index')
    },
  })
  return () => (alertsRefusal ? buy(terms()).catch(alertRefusal) : buy(terms()))
}
