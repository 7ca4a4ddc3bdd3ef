import { checkTradeTime } from '@/api/optionQuote'
import { toast, withSpinner } from '@/utils/feedback'

/** Whether futures are traded now; if not, the seller is told so. The data alone tells, whatever the code says. */
export async function canFuturesPricing(refusal = '非交易时间不可点价'): Promise<boolean> {
  const isOpen = !!(await withSpinner(checkTradeTime)).data
  if (!isOpen) toast(refusal)
  return isOpen
}
