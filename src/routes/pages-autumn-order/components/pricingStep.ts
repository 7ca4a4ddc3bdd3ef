import type { ProtectionDetail } from '@/api/optionQuote'

/** Code of an action that the system took, not the seller. */
const SYSTEM_ACTION = 4

/** The button of a second pricing: fix the price, or change it. Sellers can change it twice, unless the system has changed it. */
export function getPricingStep(record: ProtectionDetail): '去点价' | '修改申请' | undefined {
  const { status, modificationCount = 0, orderFuturesTrovellRecordBargainingDetailDTOList: records = [] } = record
  if (Number(status) === 3) return '去点价'
  const canChange = Number(status) === 5 && Number(modificationCount) < 2
  return canChange && records?.length && Number(records[0].action) !== SYSTEM_ACTION ? '修改申请' : undefined
}
