// What a seller can do with a futures contract, wherever it is shown.
import { getPriceListByContractNo } from '@/api/futures'
import type { FuturesContract } from '@/api/futures'
import { signDelayApply, signOrderFuturesContract } from '@/flows/contractSign'
import { useOrderActions } from '@/flows/useOrderActions'
import { navigateTo, useIsOnTop } from '@/navigation'
import { ignoreFailure } from '@/utils/cancelled'
import { clickOnce } from '@/utils/clickOnce'
import { forwardSettleStatus } from '@/components/contract/contractStatus'
import { withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { isSummer } from './forwardRules'

/** Pricings that still count: neither being settled nor settled. */
const statusList = forwardSettleStatus[0].value

export const isToSign = ({ status }: FuturesContract) => status < 2
export const isRunning = ({ status }: FuturesContract) => status === 8
/** Some of its grain has arrived. */
export const mayHaveAdvance = ({ grainReturnStatus }: FuturesContract) => ['1', '3', '4'].includes(String(grainReturnStatus))
/** A later delivery was granted, and its agreement waits for the signature. */
export const isDelayToSign = ({ basisDelayApplyDTO }: FuturesContract) => basisDelayApplyDTO?.status === 4

/** `reload` asks for the contract anew once something has changed. */
export function useFuturesContractActions(reload: () => unknown) {
  const isOnTop = useIsOnTop()
  const { delayDelivery } = useOrderActions({ refresh: reload, notice: true })

  return {
    sign: clickOnce((contract: FuturesContract) => signOrderFuturesContract(contract)),

    advance({ contractNumber, storageLocation, templatecode = '', grainAttribute = '' }: FuturesContract): void {
      if (!contractNumber) return
      navigateTo('/pages-settlement/settle-3/advance/list', { contractNumber, storageLocation, templatecode, grainAttribute })
    },

    /** Its price protections. */
    transport(contract: FuturesContract): void {
      const { id, contractNumber, contractCode, grainAttribute } = contract
      if (!contractNumber) return
      const isSummerFutures = isSummer(contract) ? 1 : 0
      navigateTo('/pages-settlement/settle-3/transport/index', { contractNumber, contractCode, grainAttribute, isSummerFutures, id })
    },

    /** To its pricings, or to the first one. */
    offer: clickOnce(async (contract: FuturesContract) => {
      const { contractNumber, settlementType } = contract
      if (!contractNumber) return
      const pricings = await withSpinner(() => getPriceListByContractNo({ contractNumber, statusList })).catch(ignoreFailure)
      if (!isOnTop()) return
      // Where nobody can tell whether there are any, their list leads on to a new one too.
      if (!isOk(pricings) || pricings.data?.length)
        return navigateTo('/pages-settlement/settle-3/offer/list', { contractNumber, settlementType })
      if (!isSummer(contract)) return navigateTo('/pages-settlement/settle-3/offer/apply', { contractNumber })
      const query = { contractNumber, deliveryId: '', settlementType, operationType: 1, type: 2 }
      return navigateTo('/pages-settlement/settle-3/offer/apply-for-summer-futures', query)
    }),

    /** Asks for a later delivery. */
    delay: clickOnce(delayDelivery),

    signDelay: ({ basisDelayApplyDTO = {} as never }: FuturesContract) => signDelayApply(basisDelayApplyDTO),
  }
}
