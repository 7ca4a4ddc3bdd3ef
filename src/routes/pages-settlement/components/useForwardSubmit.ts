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
    deed: '申请签约',
    done: '签约申请已提交',
    place: '期货合同',
    todo: '签署',
    about: ({ codeList }) => codeList,
    chosen: ({ contractCode, contractedQuantity }) => [contractCode, contractedQuantity],
    send: (application: FuturesApplication) => futuresSettlement(application),
    find: ({ codeList, warehouseName }) => hasSettlementMethod(codeList, warehouseName),
    next: async (signed) => {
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
