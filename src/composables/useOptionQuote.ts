import { computed, onScopeDispose, ref, shallowRef, toValue } from 'vue'
import type { MaybeRefOrGetter } from 'vue'
import { cancelInquiry, PRODUCT_NAME, queryFixPrice, sendFixPriceRequest, sendFixPriceRequestForTrial } from '@/api/optionQuote'
import type { ProtectionRecord, ProductType, Quote, QuoteRequest } from '@/api/optionQuote'
import type { Reply } from '@/api/common/request'
import { onUnload } from '@/navigation'
import { Cancelled, ignoreFailure } from '@/utils/cancelled'
import { announce, withSpinner } from '@/utils/feedback'
import { okData } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { NoAnswer } from '@/utils/noAnswer'
import { UserError } from '@/utils/userError'
import { useCountdown } from './useCountdown'
import { usePolling } from './usePolling'
import { useTimeAnnouncements } from './useTimeAnnouncements'

interface QuoteOptions {
  productType: ProductType
  /** Where the request names another product than the questions for its price. */
  productName?: QuoteRequest['optionProductType']
  isTrial?: boolean
  /** It can be accepted as long as it holds; a calculator's is only read. */
  expires?: boolean
  /** The field that is filled once the price stands. */
  readyField?: keyof Quote
  /** A question that got no answer is asked again, instead of ending the quote. */
  retriesLostResponses?: boolean
  /** Between an answer and the next question, in milliseconds. */
  pause?: number
  /** The price stays for a second after the count has reached zero. */
  staysAtZero?: boolean
  timeoutText?: string
  /** The futures code under which a quote that isn't accepted is withdrawn; without it, it only lapses. */
  contractCode?: MaybeRefOrGetter<string | undefined>
}

/**
 * The price of a protection, an add-on or a second pricing: ask for it, wait, and accept it while it holds.
 * What goes wrong is thrown, a refusal as its reply, and so told to the user unless the page catches it.
 */
export function useOptionQuote({
  productType,
  productName = PRODUCT_NAME[productType],
  isTrial = false,
  expires = !isTrial,
  readyField = 'deliveryPrice',
  retriesLostResponses = false,
  pause = 1000,
  staysAtZero = false,
  timeoutText = '获取报价失败，请重新获取！',
  contractCode,
}: QuoteOptions) {
  /** The price on offer. */
  const quote = shallowRef<Quote>()
  /** Requests that the backend has taken since the page was opened. */
  const requestCount = ref(0)
  let deliveryId = ''
  let accepting = false

  const { poll } = usePolling()
  const { secondsLeft: timeLeft, start, stop } = useCountdown(lapse)
  const last = staysAtZero ? 1 : 0
  const secondsLeft = computed(() => Math.max(0, timeLeft.value - last))
  useTimeAnnouncements(() => secondsLeft.value)

  async function queryPrice(deliveryId: string): Promise<Quote | undefined> {
    try {
      const data = okData(await queryFixPrice({ deliveryId, productType }))
      return data?.[readyField] ? data : undefined
    } catch (error) {
      if (retriesLostResponses && error instanceof NoAnswer) return undefined
      throw error
    }
  }

  /** Resolves with the price, which is then on offer. `limit` in milliseconds. */
  async function requestQuote(request: Omit<QuoteRequest, 'optionProductType'>, limit = 20_000): Promise<Quote> {
    const send = isTrial ? sendFixPriceRequestForTrial : sendFixPriceRequest
    const id = okData(await withSpinner(() => send({ ...request, optionProductType: productName })))
    deliveryId = id
    requestCount.value++
    try {
      const price = await withSpinner(() => poll(() => queryPrice(id), { pause, limit }), '价格获取中...')
      if (!price) throw new UserError(timeoutText)
      quote.value = price
      if (expires) start(Date.now() + (price.countdownSeconds + last) * 1000)
      return price
    } catch (error) {
      if (error instanceof Cancelled) withdraw(id)
      throw error
    }
  }

  /**
   * Buys at the price on offer; the sending part of a `useCommitment`. After a refusal the price stays on offer, without its
   * countdown. When the answer is lost it is off, so that it isn't bought twice.
   */
  async function accept<T>(commit: (quote: Quote, deliveryId: string) => Promise<Reply<T>>): Promise<Reply<T>> {
    const price = quote.value
    if (accepting) throw new Cancelled()
    // It has lapsed while the seller was asked about the last purchase.
    if (!price) throw new UserError('报价已过期，请重新获取报价')
    accepting = true
    stop()
    try {
      const reply = await commit(price, deliveryId)
      if (isOk(reply)) clearQuote()
      return reply
    } catch (error) {
      if (error instanceof NoAnswer) clearQuote()
      throw error
    } finally {
      accepting = false
    }
  }

  /** Takes the price off the screen. */
  function clearQuote(): void {
    quote.value = undefined
    stop()
  }

  function withdraw(id = deliveryId): void {
    const code = toValue(contractCode)
    // Nobody waits for the answer: a quote that isn't withdrawn lapses.
    if (code) cancelInquiry({ deliveryId: id, contractCode: code }).catch(() => {})
  }

  /** The user doesn't want it, or goes while it is being bought. */
  function decline(): void {
    if (!quote.value) return
    clearQuote()
    if (!accepting) withdraw()
  }

  function lapse(): void {
    if (quote.value && !accepting) announce('报价已过期')
    decline()
  }

  onUnload(decline)
  onScopeDispose(decline)

  return { quote, secondsLeft, requestCount, requestQuote, accept, decline, clearQuote }
}

const FAILED = 8

/**
 * What was bought at a quote, for a `useCommitment` whose answer was lost: it wasn't there when the price was asked for.
 * Once a price stands there is no time to look.
 */
export function useFindPurchase(covers: () => Promise<ProtectionRecord[]>) {
  let before: string[] | undefined
  return {
    /** Before a price is asked for, which needs no such list. */
    async rememberExisting(): Promise<void> {
      const bought = await withSpinner(covers).catch(ignoreFailure)
      before = bought?.map(({ id }) => id)
    },
    existing: async () => before,
    findResult: async (_input: unknown, before?: string[]) =>
      (await covers()).find(({ id, status }) => !before?.includes(id) && Number(status) !== FAILED),
  }
}

/** Its id, as the purchase or the search has brought it; some purchases that went through don't tell it. */
export const purchaseId = (bought: string | ProtectionRecord | null): string | undefined =>
  typeof bought === 'object' ? bought?.id : bought
