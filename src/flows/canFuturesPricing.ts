import { checkTradeTime } from '@/api/optionQuote'
import { toast, withSpinner } from '@/utils/feedback'

/** Returns whether futures can be traded now. If not, shows `closedText`. Only the reply's `data` counts, not its code. */
export async function canFuturesPricing(closedText = '非交易时间不可点价'): Promise<boolean> {
  const isOpen = !!(await withSpinner(checkTradeTime)).data
  if (!isOpen) toast(closedText)
  return isOpen
}
