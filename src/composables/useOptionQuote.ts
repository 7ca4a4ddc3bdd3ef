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
import { monotonicNow } from '@/utils/monotonicNow'
import { NoResponse } from '@/utils/noResponse'
import { UserError } from '@/utils/userError'
import { hasSucceededSince } from './submissions'
import { useCountdown } from './useCountdown'
import { usePolling } from './usePolling'
import { useTimeAnnouncements } from './useTimeAnnouncements'

interface QuoteOptions {
  productType: ProductType
  /** The product name in the quote request, if it isn't the usual name of `productType`. */
  productName?: QuoteRequest['optionProductType']
  isTrial?: boolean
  /** Whether the quote has a countdown and disappears at its end. By default, trial quotes don't, because they can't be accepted. */
  expires?: boolean
  /** The field that has a value as soon as the quote is complete. */
  readyField?: keyof Quote
  /** Continue polling for the price after a lost response. By default, a lost response ends the quote. */
  ignoresLostResponses?: boolean
  /** Milliseconds between a response without price and the next request. */
  pollingPause?: number
  /** Show the quote for another second after the countdown has reached 0. */
  staysVisibleAtZero?: boolean
  timeoutText?: string
  /** The futures code that is needed to withdraw a declined quote. Without this code, the quote just expires. */
  contractCode?: MaybeRefOrGetter<string | undefined>
}

/**
 * A binding quote for price protection or another add-on to a contract. `requestQuote` requests it and waits for the price, `accept` buys
 * at that price before the countdown ends, `decline` withdraws the quote. If the backend refuses, its reply is thrown.
 */
export function useOptionQuote({
  productType,
  productName = PRODUCT_NAME[productType],
  isTrial = false,
  expires = !isTrial,
  readyField = 'deliveryPrice',
  ignoresLostResponses = false,
  pollingPause = 1000,
  staysVisibleAtZero = false,
  timeoutText = '获取报价失败，请重新获取！',
  contractCode,
}: QuoteOptions) {
  /** The current quote. Undefined before it arrives, and after it was accepted, declined or has expired. */
  const quote = shallowRef<Quote>()
  /** Number of quote requests that the backend has accepted since the page was opened. */
  const requestCount = ref(0)
  let deliveryId = ''
  let isAccepting = false

  const { poll } = usePolling()
  const { secondsLeft: secondsUntilExpiry, countDownTo, stop: stopCountdown } = useCountdown(expire)
  const extraSeconds = staysVisibleAtZero ? 1 : 0
  const secondsLeft = computed(() => Math.max(0, secondsUntilExpiry.value - extraSeconds))
  useTimeAnnouncements(() => secondsLeft.value)

  async function fetchQuote(deliveryId: string): Promise<Quote | undefined> {
    try {
      const data = okData(await queryFixPrice({ deliveryId, productType }))
      return data?.[readyField] ? data : undefined
    } catch (error) {
      if (ignoresLostResponses && error instanceof NoResponse) return undefined
      throw error
    }
  }

  /** Resolves with the quote. Throws if there is no price after `timeLimit` milliseconds. */
  async function requestQuote(request: Omit<QuoteRequest, 'optionProductType'>, timeLimit = 20_000): Promise<Quote> {
    const send = isTrial ? sendFixPriceRequestForTrial : sendFixPriceRequest
    const id = okData(await withSpinner(() => send({ ...request, optionProductType: productName })))
    deliveryId = id
    requestCount.value++
    try {
      const receivedQuote = await withSpinner(() => poll(() => fetchQuote(id), { pause: pollingPause, timeLimit }), '价格获取中...')
      if (!receivedQuote) throw new UserError(timeoutText)
      quote.value = receivedQuote
      if (expires) countDownTo(Date.now() + (receivedQuote.countdownSeconds + extraSeconds) * 1000)
      return receivedQuote
    } catch (error) {
      if (error instanceof Cancelled) withdrawQuote(id)
      throw error
    }
  }

  /**
   * Buys at the quoted price. Call it in `send` of `useCommitment`. After a refusal, the quote stays visible without its countdown. After a
   * lost response, the quote disappears, so that the user doesn't buy twice.
   */
  async function accept<T>(buy: (quote: Quote, deliveryId: string) => Promise<Reply<T>>): Promise<Reply<T>> {
    const acceptedQuote = quote.value
    if (isAccepting) throw new Cancelled()
    // The quote may have expired while `useCommitment` was asking the user about an earlier purchase.
    if (!acceptedQuote) throw new UserError('报价已过期，请重新获取报价')
    isAccepting = true
    stopCountdown()
    try {
      const reply = await buy(acceptedQuote, deliveryId)
      if (isOk(reply)) clearQuote()
      return reply
    } catch (error) {
      if (error instanceof NoResponse) clearQuote()
      throw error
    } finally {
      isAccepting = false
    }
  }

  /** Removes the quote from the screen without withdrawing it. */
  function clearQuote(): void {
    quote.value = undefined
    stopCountdown()
  }

  function withdrawQuote(id = deliveryId): void {
    const code = toValue(contractCode)
    // A failure doesn't matter, because the quote expires anyway.
    if (code) cancelInquiry({ deliveryId: id, contractCode: code }).catch(() => {})
  }

  /** Removes the quote from the screen. Also withdraws it at the backend, unless the user is just buying at this price. */
  function decline(): void {
    if (!quote.value) return
    clearQuote()
    if (!isAccepting) withdrawQuote()
  }

  function expire(): void {
    if (quote.value && !isAccepting) announce('报价已过期')
    decline()
  }

  onUnload(decline)
  onScopeDispose(decline)

  return { quote, secondsLeft, requestCount, requestQuote, accept, decline, clearQuote }
}

const FAILED_PURCHASE_STATUS = 8

/**
 * Provides `fetchExisting` and `findResult` for a `useCommitment` that buys at a quote. Call `rememberPurchases` before requesting the
 * quote: once the countdown runs, there is no time to load the earlier purchases.
 */
export function useFindPurchase(fetchPurchases: () => Promise<ProtectionRecord[]>) {
  let earlierPurchaseIds: string[] | undefined
  let fetchedAt = 0
  /** Ignores a failure, so that the user can still request a quote. */
  async function rememberPurchases(): Promise<void> {
    fetchedAt = monotonicNow()
    const purchases = await withSpinner(fetchPurchases).catch(ignoreFailure)
    earlierPurchaseIds = purchases?.map(({ id }) => id)
  }
  return {
    rememberPurchases,
    async fetchExisting(): Promise<string[] | undefined> {
      // If an earlier purchase has succeeded since, refetch the ids. Otherwise, `findResult` would take that purchase for the new one.
      if (hasSucceededSince(fetchedAt)) await rememberPurchases()
      return earlierPurchaseIds
    },
    findResult: async (_input: unknown, previousIds?: string[]) =>
      (await fetchPurchases()).find(({ id, status }) => !previousIds?.includes(id) && Number(status) !== FAILED_PURCHASE_STATUS),
  }
}

/** Returns the id of a purchase from the response or from `findResult`. Some successful responses don't contain it. */
export const getPurchaseId = (purchase: string | ProtectionRecord | null): string | undefined =>
  typeof purchase === 'object' ? purchase?.id : purchase
