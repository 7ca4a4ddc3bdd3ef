import type { ProtectionDetail } from '@/api/optionQuote'

/** Code of an action that the system took, not the seller. */
const SYSTEM_ACTION = 4

/** Returns the text of the button that fixes or changes the price. Sellers can change a price twice, unless the system has changed it. */
export function getPricingStep(record: ProtectionDetail): '去点价' | '修改申请' | undefined {
  const { status, modificationCount = 0, orderFuturesTrovellRecordBargainingDetailDTOList: records = [] } = record
  if (Number(status) === 3) return '去点价'
  const canChange = Number(status) === 5 && Number(modificationCount) < 2
  return canChange && records?.length && Number(records[0].action) !== SYSTEM_ACTION ? '修改申请' : undefined
}
