import { checkTradeTime } from '@/api/optionQuote'
import { toast, withSpinner } from '@/utils/feedback'

/**
 * Whether futures are traded at this time. If not, shows that to the seller. Only `data` of the response counts, not its code.
 */
export async function canFuturesPricing(refusal = '非交易时间不可点价'): Promise<boolean> {
  const isOpen = !!(await withSpinner(checkTradeTime)).data
  if (!isOpen) toast(refusal)
  return isOpen
}
