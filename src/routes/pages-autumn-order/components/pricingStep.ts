import type { ProtectionDetail } from '@/api/optionQuote'

const BY_THE_SYSTEM = 4

/** What the seller can do about a second pricing's price: fix it, or change it twice unless the system has taken over. */
export function pricingStep(record: ProtectionDetail): '去点价' | '修改申请' | undefined {
  const { status, modificationCount = 0, orderFuturesTrovellRecordBargainingDetailDTOList: records = [] } = record
  if (Number(status) === 3) return '去点价'
  const open = Number(status) === 5 && Number(modificationCount) < 2
  return open && records?.length && Number(records[0].action) !== BY_THE_SYSTEM ? '修改申请' : undefined
}
