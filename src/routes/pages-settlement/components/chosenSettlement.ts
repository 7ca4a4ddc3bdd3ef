import { getNeedConfirmSettlementReceiptList } from '@/api/settlement'
import type { SettlementSheet } from '@/api/settlement'
import type { Settlement } from '@/flows/contractSettlement'
import { listOf } from '@/utils/isOk'

/** 1 to be signed, 2 being settled, 3 settled; nothing before the seller has confirmed. */
function progressOf({ settlementConfirmStatus, settlementStatus }: SettlementSheet): number | undefined {
  if (settlementConfirmStatus === 2) return 1
  return { 3: 2, 4: 3 }[Number(settlementStatus)]
}

/** Loads that the seller has chosen to settle. Those that were confirmed already only wait for the rest of their way. */
export async function chosenSettlement(codeList: string[]): Promise<Settlement> {
  const sheets = listOf(await getNeedConfirmSettlementReceiptList({ codeList }))
  const progress = sheets.map(progressOf).find((stage) => stage)
  return { sheets, toConfirm: !progress, progress }
}
