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
  /** Called only when the user confirms the purchase, because the terms may change until then. */
  getTerms: () => Terms
  send: (terms: Terms) => Promise<Reply<NewContract>>
  /** Checks whether the purchase succeeded, after its response was lost. */
  isBought: () => Promise<boolean>
  /** The result page, and its query value `type`: 1 futures price, 2 listed price, 5 prolonged period. */
  resultPage: PageRoute
  resultPageType: number
  /** Shows a refusal in a dialog, which stays until the user closes it. */
  showsRefusalInDialog?: boolean
}

/** Buys a second pricing (再点价) or prolongs its period. Then opens the result page, from which the user signs the contract. */
export function useSecondPricing<Terms extends PricingTerms>({
  getTerms,
  send,
  isBought,
  resultPage,
  resultPageType,
  showsRefusalInDialog,
}: PurchaseOptions<Terms>) {
  const buy = useCommitment({
    key: 'buySecondPricing',
    action: '申购',
    resultPageTitle: '我要卖粮',
    nextStep: () => '签署合同',
    subjectId: ({ codeList }) => codeList,
    // Compare only the values that the user chose. The other terms change with the market.
    getInputToCompare: ({ basePrice, endDate, underlyingCode }) => [basePrice, endDate, underlyingCode],
    send,
    findResult: isBought,
    onSuccess: async (contractInfo) => {
      if (contractInfo && typeof contractInfo === 'object') return redirectTo(resultPage, { type: resultPageType, contractInfo })
      // The start page has a card from which the user can sign the contract.
      await alert('您已经申购成功，请到“我要卖粮”签署合同')
      return reLaunch('/pages-autumn-order/autumn-order/index')
    },
  })
  return () => (showsRefusalInDialog ? buy(getTerms()).catch(alertRefusal) : buy(getTerms()))
}
