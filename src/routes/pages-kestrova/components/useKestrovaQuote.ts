import { getInquiryResultBySubscribeNo, getInquirySubscribeNo, invalidInquiryBySubscribeNo } from '@/api/kestrova'
import type { Enquiry, Quote } from '@/api/kestrova'
import type { Reply } from '@/api/common/request'
import { usePolling } from '@/composables/usePolling'
import { Cancelled } from '@/utils/cancelled'
import { mul } from '@/utils/decimal'
import { alert, withSpinner } from '@/utils/feedback'
import { requireFound } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { failureText } from '@/utils/showFailure'
import { UserError } from '@/utils/userError'
import { hasPendingOperation } from './useOperation'

const MAX_RETRIES = 60

/** Returns the reply's data. Throws a refusal as a `UserError`, because the app shows these errors in a dialog. */
function requireOkData<T>(reply: Reply<T>): T | null {
  if (!isOk(reply)) throw new UserError(failureText(reply))
  return reply.data
}

/** Calculates the total margin if it is missing. Throws if that is impossible, because users must see what the protection costs. */
function withTotalMargin(quote: Quote): Quote {
  const marginTotalAmount = quote.marginTotalAmount || mul(quote.margin, quote.subscribeQuantity)
  if (!marginTotalAmount) throw new UserError('没有获取到报价，请再试一次')
  return { ...quote, marginTotalAmount }
}

/** Returns the time at which a quote that has just arrived expires, as a timestamp in milliseconds. */
export const getQuoteExpiryTime = ({ inquiryRemainingTime }: Quote): number => Date.now() + inquiryRemainingTime * 1000

/** Withdraws a quote. Ignores failures, because the quote also expires by itself. */
export const withdrawQuote = (subscribeNo: string): void => void invalidInquiryBySubscribeNo(subscribeNo).catch(() => {})

/**
 * Requests a quote and waits for it. If there is none, a dialog shows the reason. If the user leaves the page, the quote is
 * withdrawn.
 */
export function useKestrovaQuote() {
  const { poll } = usePolling()

  async function waitForQuote(subscribeNo: string, lockId?: string): Promise<Quote> {
    let retries = 0
    const quote = await poll(async () => {
      const quote = requireOkData(await getInquiryResultBySubscribeNo(subscribeNo, lockId))
      if (Number(quote?.status) === 5) throw new UserError('询价异常请联系管理员')
      if (quote && Number(quote.status) === 2) return withTotalMargin(quote)
      if (retries++ === MAX_RETRIES) throw new UserError('询价超时，请稍后再试')
      return undefined
    })
    return quote!
  }

  return async (enquiry: Enquiry, lockId?: string): Promise<Quote | undefined> => {
    // An operation in progress may use up the tonnes of this contract, so a new quote could be wrong.
    if (hasPendingOperation(enquiry.tradeContractNo)) return void (await alert('上一次办理还没有结果，请稍后再询价'))
    let enquiryNumber = ''
    try {
      return await withSpinner(async () => {
        enquiryNumber = requireFound(requireOkData(await getInquirySubscribeNo(enquiry)), '没有获取到报价，请再试一次').subscribeNo
        return waitForQuote(enquiryNumber, lockId)
      }, '询价中...')
    } catch (failure) {
      if (failure instanceof Cancelled && enquiryNumber) withdrawQuote(enquiryNumber)
      if (!(failure instanceof UserError)) throw failure
      await alert(failure.message)
      return undefined
    }
  }
}
