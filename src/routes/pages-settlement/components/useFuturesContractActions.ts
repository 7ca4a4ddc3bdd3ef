// Actions of a futures contract, shared by the pages that show it.
import { getPriceListByContractNo } from '@/api/futures'
import type { FuturesContract } from '@/api/futures'
import { signDelayApply, signOrderFuturesContract } from '@/flows/contractSign'
import { useOrderActions } from '@/flows/useOrderActions'
import { navigateTo, useIsCurrentPage } from '@/navigation'
import { ignoreFailure } from '@/utils/cancelled'
import { clickOnce } from '@/utils/clickOnce'
import { forwardSettleStatus } from '@/components/contract/contractStatus'
import { withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { isSummer } from './forwardRules'

/** Status codes of pricings whose settlement hasn't started. */
const UNSETTLED_STATUS_CODES = forwardSettleStatus[0].value

export const needsSignature = ({ status }: FuturesContract) => status < 2
export const isActive = ({ status }: FuturesContract) => status === 8
/** Whether an advance is possible: at least part of the grain must have been delivered. */
export const canHaveAdvance = ({ grainReturnStatus }: FuturesContract) => ['1', '3', '4'].includes(String(grainReturnStatus))
/** Whether the depot has approved a later delivery, and the agreement waits for the seller's signature. */
export const isDelayAwaitingSignature = ({ basisDelayApplyDTO }: FuturesContract) => basisDelayApplyDTO?.status === 4

/** `reload` refetches the contract after a change. */
export function useFuturesContractActions(reload: () => unknown) {
  const isCurrentPage = useIsCurrentPage()
  const { delayDelivery } = useOrderActions({ refresh: reload, showsRefusalInDialog: true })

  return {
    sign: clickOnce((contract: FuturesContract) => signOrderFuturesContract(contract)),

    /** Opens the contract's advances. */
    advance({ contractNumber, storageLocation, templatecode = '', grainAttribute = '' }: FuturesContract): void {
      if (!contractNumber) return
      navigateTo('/pages-settlement/settle-3/advance/list', { contractNumber, storageLocation, templatecode, grainAttribute })
    },

    /** Opens the contract's price protections. */
    openProtections(contract: FuturesContract): void {
      const { id, contractNumber, contractCode, grainAttribute } = contract
      if (!contractNumber) return
      const isSummerFutures = isSummer(contract) ? 1 : 0
      navigateTo('/pages-settlement/settle-3/transport/index', { contractNumber, contractCode, grainAttribute, isSummerFutures, id })
    },

    /** Opens the contract's pricing orders, or the form for the first one. */
    openPricing: clickOnce(async (contract: FuturesContract) => {
      const { contractNumber, settlementType } = contract
      if (!contractNumber) return
      const pricings = await withSpinner(() => getPriceListByContractNo({ contractNumber, statusList: UNSETTLED_STATUS_CODES })).catch(
        ignoreFailure,
      )
      if (!isCurrentPage()) return
      // If the request failed, open the list: the seller can place an order from there too.
      if (!isOk(pricings) || pricings.data?.length)
        return navigateTo('/pages-settlement/settle-3/offer/list', { contractNumber, settlementType })
      if (!isSummer(contract)) return navigateTo('/pages-settlement/settle-3/offer/apply', { contractNumber })
      const query = { contractNumber, deliveryId: '', settlementType, operationType: 1, type: 2 }
      return navigateTo('/pages-settlement/settle-3/offer/apply-for-summer-futures', query)
    }),

    /** Applies for a later delivery. */
    delay: clickOnce(delayDelivery),

    signDelay: ({ basisDelayApplyDTO = {} as never }: FuturesContract) => signDelayApply(basisDelayApplyDTO),
  }
}
