import { getNeedConfirmSettlementReceiptList } from '@/api/settlement'
import type { SettlementSheet } from '@/api/settlement'
import type { Settlement } from '@/flows/contractSettlement'
import { listIfAny } from '@/utils/isOk'

/** 1 to be signed, 2 being settled, 3 settled; nothing before the seller has confirmed. */
function progressOf({ settlementConfirmStatus, settlementStatus }: SettlementSheet): number | undefined {
  if (settlementConfirmStatus === 2) return 1
  return { 3: 2, 4: 3 }[Number(settlementStatus)]
}

/**
 * Loads that the seller has chosen to settle, whether or not there is a sheet of each. Those that were confirmed already only
 * wait for the rest of their way, and keep no other from being settled.
 */
export async function chosenSettlement(codeList: string[]): Promise<Settlement> {
  const sheets = listIfAny(await getNeedConfirmSettlementReceiptList({ codeList }))
  const begun = sheets.filter(progressOf)
  const codes = codeList.filter((code) => !begun.some(({ entryRegistrationNumber }) => entryRegistrationNumber === code))
  if (!codes.length) return { sheets, codes: codeList, toConfirm: false, progress: sheets.map(progressOf).find((stage) => stage) }
  return { sheets: sheets.filter((sheet) => !progressOf(sheet)), codes, toConfirm: true }
}
