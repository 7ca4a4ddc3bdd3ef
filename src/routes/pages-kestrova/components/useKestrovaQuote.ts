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
import { isUnderWay } from './useOperation'

/** After the first question. */
const TRIES = 60

/** A refusal is told like everything else that stands against a price. */
function sureInWords<T>(reply: Reply<T>): T | null {
  if (!isOk(reply)) throw new UserError(failureText(reply))
  return reply.data
}

/** Nobody accepts a price whose cost they can't read. */
function priced(quote: Quote): Quote {
  const marginTotalAmount = quote.marginTotalAmount || mul(quote.margin, quote.subscribeQuantity)
  if (!marginTotalAmount) throw new UserError('没有获取到报价，请再试一次')
  return { ...quote, marginTotalAmount }
}

/** Until when a price that has just come can be accepted, in milliseconds. */
export const endOf = ({ inquiryRemainingTime }: Quote): number => Date.now() + inquiryRemainingTime * 1000

/** Nobody waits for the answer: a price that isn't withdrawn lapses. */
export const withdraw = (subscribeNo: string): void => void invalidInquiryBySubscribeNo(subscribeNo).catch(() => {})

/**
 * Asks for a price and waits for it. What the backend has against it stays until it is read; then there is no price. Whoever
 * leaves the page meanwhile doesn't want it any more.
 */
export function useKestrovaQuote() {
  const { poll } = usePolling()

  async function wait(subscribeNo: string, lockId?: string): Promise<Quote> {
    let tries = 0
    const quote = await poll(async () => {
      const quote = sureInWords(await getInquiryResultBySubscribeNo(subscribeNo, lockId))
      if (Number(quote?.status) === 5) throw new UserError('询价异常请联系管理员')
      if (quote && Number(quote.status) === 2) return priced(quote)
      if (tries++ === TRIES) throw new UserError('询价超时，请稍后再试')
      return undefined
    })
    return quote!
  }

  return async (enquiry: Enquiry, lockId?: string): Promise<Quote | undefined> => {
    // What is still being bought isn't bought again.
    if (isUnderWay(enquiry.tradeContractNo)) return void (await alert('上一次办理还没有结果，请稍后再询价'))
    let number = ''
    try {
      return await withSpinner(async () => {
        number = requireFound(sureInWords(await getInquirySubscribeNo(enquiry)), '没有获取到报价，请再试一次').subscribeNo
        return wait(number, lockId)
      }, '询价中...')
    } catch (failure) {
      if (failure instanceof Cancelled && number) withdraw(number)
      if (!(failure instanceof UserError)) throw failure
      await alert(failure.message)
      return undefined
    }
  }
}
