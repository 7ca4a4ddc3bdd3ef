import { getContractDetail, getSettlementListByContractNo } from '@/api/futures'
import type { SettlementSheet } from '@/api/settlement'
import { requireFound, listToShow, recordToShow } from '@/utils/replies'

/** Loads that are settled together, and the state of their settlement. */
export interface Settlement {
  sheets: SettlementSheet[]
  /** Codes of the loads that the seller chose; some may have no settlement sheet yet. Undefined: all loads that have a sheet. */
  loadCodes?: string[]
  /** Whether the seller may confirm the settlement sheets now. */
  canConfirm: boolean
  /** The step after the confirmation: 1 the seller signs the sheets, 2 being settled, 3 settled. */
  currentStep?: number
}

/** Returns the settlement of all loads that were delivered for a contract. */
export async function getContractSettlement(id: string): Promise<Settlement> {
  const { showSettlementButton, contractNumber } = requireFound(recordToShow(await getContractDetail(id)))
  const sheets = listToShow(await getSettlementListByContractNo(contractNumber))
  // 1: the seller can confirm the sheets. 2: the seller has confirmed them.
  const stage = Number(showSettlementButton)
  return { sheets, canConfirm: stage === 1, currentStep: stage === 2 ? Number(sheets[0]?.signProgress ?? 0) : undefined }
}
