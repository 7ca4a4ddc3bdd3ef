import { futuresSettlement } from '@/api/settlement'
import type { FuturesApplication } from '@/api/settlement'
import { useCommitment } from '@/composables/useCommitment'
import { hasSettlementMethod } from '@/flows/settlementMethod'
import { previousPage, redirectTo } from '@/navigation'
import { SettlementMethod } from '@/utils/enums'
import { alert } from '@/utils/feedback'

/** Applies for a futures contract and leads on to its signature; the list shows one whose answer was lost. */
export const useForwardSubmit = () =>
  useCommitment({
    key: 'signForward',
    action: '提交签约申请',
    resultPage: '期货合同',
    subjectId: ({ codeList }) => codeList,
    compareBy: ({ contractCode, contractedQuantity }) => [contractCode, contractedQuantity],
    send: (application: FuturesApplication) => futuresSettlement(application),
    findResult: ({ codeList, warehouseName }) => hasSettlementMethod(codeList, warehouseName),
    onSuccess: async (signed) => {
      // Fewer loads are left to choose from.
      previousPage<{ query: () => unknown }>()?.query?.()
      if (signed && typeof signed === 'object') {
        const { id, contractNumber } = signed
        return redirectTo('/pages-settlement/settle-result', { type: SettlementMethod.futuresPricing, id, contractNumber })
      }
      await alert('您的期货点价签约申请已经提交成功，请到“期货合同”中签署')
      return redirectTo('/pages-settlement/settle-3/index')
    },
  })
