import type { Reply } from '@/api/common/request'
import type { NewContract } from '@/api/futures'
import { useCommitment } from '@/composables/useCommitment'
import { reLaunch, redirectTo } from '@/navigation'
import type { PageRoute } from '@/navigation'
import { alert } from '@/utils/feedback'
import { alertRefusal } from '@/utils/showFailure'

interface Chosen {
  codeList: string[]
  basePrice?: string
  endDate?: string
  underlyingCode?: string
}

interface Purchase<Terms> {
  /** What is bought, as it was when the seller said yes. */
  terms: () => Terms
  send: (terms: Terms) => Promise<Reply<NewContract>>
  /** Whether it went through, when nobody heard so. */
  isBought: () => Promise<boolean>
  /** Shows what was bought, by its type. */
  result: PageRoute
  type: number
  /** A refusal stays until it is read. */
  notice?: boolean
}

/** Buys a second pricing, or more time for it, and leads on to its signature. */
export function useSecondPricing<Terms extends Chosen>({ terms, send, isBought, result, type, notice }: Purchase<Terms>) {
  const buy = useCommitment({
    key: 'buySecondPricing',
    action: '申购',
    resultPage: '我要卖粮',
    subjectId: ({ codeList }) => codeList,
    // The rest of the terms follows the market.
    compareBy: ({ basePrice, endDate, underlyingCode }) => [basePrice, endDate, underlyingCode],
    send,
    findResult: isBought,
    onSuccess: async (contractInfo) => {
      if (contractInfo && typeof contractInfo === 'object') return redirectTo(result, { type, contractInfo })
      // The home has a card for it, from which it is signed.
      await alert('您已经申购成功，请到“我要卖粮”签署合同')
      return reLaunch('/pages-autumn-order/autumn-order/index')
    },
  })
  return () => (notice ? buy(terms()).catch(alertRefusal) : buy(terms()))
}
