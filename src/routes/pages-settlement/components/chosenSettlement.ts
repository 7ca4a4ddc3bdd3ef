import { getNeedConfirmSettlementReceiptList } from '@/api/settlement'
import type { SettlementSheet } from '@/api/settlement'
import type { Settlement } from '@/flows/contractSettlement'
import { listOrEmpty } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

/** Only this says so: the state of a sheet that still waits for the seller's word may be any. */
const isConfirmed = ({ settlementConfirmStatus }: SettlementSheet) => settlementConfirmStatus === 2

/**
 * Loads that the seller has chosen to settle, whether or not there is a sheet of each. Those that were confirmed already only
 * wait for the signature, and keep no other from being settled.
 */
export async function chosenSettlement(codeList: string[]): Promise<Settlement> {
  const sheets = listOrEmpty(await getNeedConfirmSettlementReceiptList({ codeList }))
  const confirmed = sheets.filter(isConfirmed)
  const codes = codeList.filter((code) => !confirmed.some(({ entryRegistrationNumber }) => sameId(entryRegistrationNumber, code)))
  if (!codes.length) return { sheets, loadCodes: codeList, canConfirm: false, progress: 1 }
  return { sheets: sheets.filter((sheet) => !isConfirmed(sheet)), loadCodes: codes, canConfirm: true }
}
