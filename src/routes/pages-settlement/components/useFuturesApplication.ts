import { futuresSettlement } from '@/api/settlement'
import type { FuturesApplication } from '@/api/settlement'
import { useCommitment } from '@/composables/useCommitment'
import { hasSettlementMethod } from '@/flows/settlementMethod'
import { previousPage, redirectTo } from '@/navigation'
import { SettlementMethod } from '@/utils/enums'
import { alert } from '@/utils/feedback'

/** Applies for a futures contract, then opens the signing page. If the response is lost, the seller can sign from the contract list. */
export const useFuturesApplication = () =>
  useCommitment({
    key: 'signForward',
    action: '提交签约申请',
    resultPageTitle: '期货合同',
    nextStep: () => '签署',
    subjectId: ({ codeList }) => codeList,
    getInputToCompare: ({ contractCode, contractedQuantity }) => [contractCode, contractedQuantity],
    send: (application: FuturesApplication) => futuresSettlement(application),
    findResult: ({ codeList, warehouseName }) => hasSettlementMethod(codeList, warehouseName),
    onSuccess: async (contract) => {
      // The previous page must no longer offer these loads.
      previousPage<{ query: () => unknown }>()?.query?.()
      if (contract && typeof contract === 'object') {
        const { id, contractNumber } = contract
        return redirectTo('/pages-settlement/settle-result', { type: SettlementMethod.futuresPricing, id, contractNumber })
      }
      await alert('您的期货点价签约申请已经提交成功，请到“期货合同”中签署')
      return redirectTo('/pages-settlement/settle-3/index')
    },
  })
