import { preSettleEsginCheck, saveSettlementReceipt } from '@/api/settlement'
import { useIsOnTop } from '@/navigation'
import { confirm, underLoading } from '@/utils/feedback'
import { sureData } from '@/utils/answers'
import { openContract } from '@/utils/openContract'

/** Applies for an advance on chosen loads, of a contract or on listed prices, and shows the agreement that is to be signed. */
export function useAdvanceApply(contractNum?: string) {
  const isOnTop = useIsOnTop()

  return async (chosen: string[]): Promise<void> => {
    const codes = [...chosen]
    if (!codes.length || !(await confirm({ content: '是否确认申请预付款', confirmText: '确认' }))) return
    const fileId = await underLoading(async () => {
      sureData(await preSettleEsginCheck(codes))
      const reply = await saveSettlementReceipt({ codes, contractNum })
      if (!sureData(reply)) throw reply
      return reply.data
    })
    if (!isOnTop()) return
    openContract({ fileId }, { signAt: ['/pages-settlement/settle-2/sign-advance-result', { codes: codes.join(','), id: fileId }] })
  }
}
