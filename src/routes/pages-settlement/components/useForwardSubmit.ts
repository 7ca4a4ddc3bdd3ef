import { NoAnswer } from '@/api/common/request'
import { futuresSettlement, iWannaSettlement } from '@/api/settlement'
import type { FuturesApplication } from '@/api/settlement'
import { pageBelow, redirectTo, useIsOnTop } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { alert, underLoading } from '@/utils/feedback'
import { dataOf, recordOf } from '@/utils/isOk'

/** Loads that are under a contract no longer wait for a way of settlement. */
async function isSigned({ codeList, warehouseName: storeLocation }: FuturesApplication): Promise<boolean> {
  const { storeLocation: depots } = recordOf(await iWannaSettlement({ storeLocation, grainType: '' }))
  const waiting = depots.flatMap(({ grainResult }) => grainResult.flatMap(({ detail }) => detail.map(({ code }) => code)))
  return !codeList.some((code) => waiting.includes(code))
}

/**
 * Applies for a futures contract and leads on to its signature. After a lost answer nobody knows whether there is a
 * contract: before the next try the backend is asked, and the list shows the one that is there.
 */
export function useForwardSubmit() {
  const isOnTop = useIsOnTop()
  let answerLost = false

  async function leave(open: () => unknown): Promise<void> {
    if (!isOnTop()) return
    // Fewer loads are left to choose from.
    pageBelow<{ query: () => unknown }>()?.query?.()
    await open()
  }

  return clickOnce(async (application: FuturesApplication) => {
    if (answerLost && (await underLoading(() => isSigned(application)))) {
      await alert('您的期货点价签约申请已经提交成功，请到“期货合同”中签署')
      return leave(() => redirectTo('/pages-settlement/settle-3/index'))
    }
    try {
      const { id, contractNumber } = dataOf(await underLoading(() => futuresSettlement(application)))
      await leave(() => redirectTo('/pages-settlement/settle-result', { type: 3, id, contractNumber }))
    } catch (failure) {
      answerLost = failure instanceof NoAnswer
      throw failure
    }
  })
}
