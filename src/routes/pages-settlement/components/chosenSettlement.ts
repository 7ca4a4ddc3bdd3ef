import { getNeedConfirmSettlementReceiptList } from '@/api/settlement'
import type { SettlementSheet } from '@/api/settlement'
import type { Settlement } from '@/flows/contractSettlement'
import { listOrEmpty } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

/** Whether the seller has confirmed the sheet. Until then, `settlementStatus` can have any value. */
const isConfirmed = ({ settlementConfirmStatus }: SettlementSheet) => settlementConfirmStatus === 2

/**
 * Fetches the settlement of the chosen loads, including loads without a sheet. Loads that are already confirmed only need a signature, and
 * don't block the others.
 */
export async function getChosenSettlement(codeList: string[]): Promise<Settlement> {
  const sheets = listOrEmpty(await getNeedConfirmSettlementReceiptList({ codeList }))
  const confirmed = sheets.filter(isConfirmed)
  const codes = codeList.filter((code) => !confirmed.some(({ entryRegistrationNumber }) => sameId(entryRegistrationNumber, code)))
  if (!codes.length) return { sheets, loadCodes: codeList, canConfirm: false, currentStep: 1 }
  return { sheets: sheets.filter((sheet) => !isConfirmed(sheet)), loadCodes: codes, canConfirm: true }
}
