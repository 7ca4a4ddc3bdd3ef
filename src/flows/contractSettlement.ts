import { getContractDetail, getSettlementListByContractNo } from '@/api/futures'
import type { SettlementSheet } from '@/api/settlement'
import { requireFound, listToShow, recordToShow } from '@/utils/replies'

/** Loads that are settled together, and how far that has come. */
export interface Settlement {
  sheets: SettlementSheet[]
  /** Those that the seller has chosen, of which some may have no sheet; without it all that there are. */
  loadCodes?: string[]
  /** The seller may confirm them. */
  canConfirm: boolean
  /** Once confirmed: 1 to be signed, 2 being settled, 3 settled. */
  progress?: number
}

/** All that was delivered under a contract. */
export async function getContractSettlement(id: string): Promise<Settlement> {
  const { showSettlementButton, contractNumber } = requireFound(recordToShow(await getContractDetail(id)))
  const sheets = listToShow(await getSettlementListByContractNo(contractNumber))
  const stage = Number(showSettlementButton)
  return { sheets, canConfirm: stage === 1, progress: stage === 2 ? Number(sheets[0]?.signProgress ?? 0) : undefined }
}
