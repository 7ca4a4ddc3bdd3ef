import { checkTradeTime } from '@/api/optionQuote'
import { toast, underLoading } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'

/** Whether futures are traded now; if not, the seller is told so. */
export async function canFuturesPricing(refusal = '非交易时间不可点价'): Promise<boolean> {
  const reply = await underLoading(checkTradeTime)
  const isOpen = isOk(reply) && !!reply.data
  if (!isOpen) toast(refusal)
  return isOpen
}
