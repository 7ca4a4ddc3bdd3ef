import { checkTradeTime } from '@/api/optionQuote'
import { toast, underLoading } from '@/utils/feedback'

/** Whether futures are traded now; if not, the seller is told so. */
export async function canFuturesPricing(refusal = '非交易时间不可点价'): Promise<boolean> {
  const { data } = await underLoading(checkTradeTime)
  if (!data) toast(refusal)
  return !!data
}
