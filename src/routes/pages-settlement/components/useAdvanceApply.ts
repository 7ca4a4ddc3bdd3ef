import { preSettleEsginCheck, saveSettlementReceipt } from '@/api/settlement'
import { useIsCurrentPage } from '@/navigation'
import { confirm, withSpinner } from '@/utils/feedback'
import { okData } from '@/utils/replies'
import { openContract } from '@/utils/openContract'

/** Applies for an advance on the chosen loads, then opens the agreement to sign. `contractNum` is missing for loads at listed prices. */
export function useAdvanceApply(contractNum?: string) {
  const isCurrentPage = useIsCurrentPage()

  return async (chosenCodes: string[]): Promise<void> => {
    const codes = [...chosenCodes]
    if (!codes.length || !(await confirm({ content: '是否确认申请预付款', confirmText: '确认' }))) return
    const fileId = await withSpinner(async () => {
      okData(await preSettleEsginCheck(codes))
      const reply = await saveSettlementReceipt({ codes, contractNum })
      if (!okData(reply)) throw reply
      return reply.data
    })
    if (!isCurrentPage()) return
    openContract(
      { fileId },
      { fileSigningPage: ['/pages-settlement/settle-2/sign-advance-result', { codes: codes.join(','), id: fileId }] },
    )
  }
}
