/*
 * Drives the quote composable with fake timers and a stubbed `fetch`. Each test queues replies per
 * endpoint, starts a quote, advances the clock past the polls or the countdown, and then compares
 * the visible state with the request bodies that were sent. The queues and the request log are
 * shared variables, which `beforeEach` rebuilds, so a test changes its queues after that and
 * before it calls `requestQuote`. The last tests cover how a purchase is identified.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { renewalContract } from '@/api/futures'
import { Cancelled } from '@/utils/cancelled'
import { NoResponse } from '@/utils/noResponse'
import { storeSubmission } from './submissions'
import { getPurchaseId, useFindPurchase, useOptionQuote } from './useOptionQuote'

type Options = Parameters<typeof useOptionQuote>[0]

const offer = { deliveryPrice: 36.5, countdownSeconds: 15, pricingTime: '2031-03-01 10:00:00' }
const row = { configCode: 'K1', endDate: '2031-05-30', underlyingCode: 'c3105', volumeVersion: '7' }
const request = { basePrice: '2300', codeList: ['R1'], contractNumber: 'N1', ...row }

/** The replies that each endpoint sends one after the other. It repeats the last one. The key is the end of the endpoint's path. */
let replies: Record<string, unknown[]>
let sentRequests: { endpoint: string; body: unknown }[]
const getSentBodies = (name: string) => sentRequests.filter(({ endpoint }) => endpoint === name).map(({ body }) => body)
/**
 * Without data, this is an accepted reply that has no price yet, so polling goes on.
 */
const ok = (data: unknown = null) => ({ code: '10000', data })

/**
 * The scope stands in for the page: stopping it runs the composable's dispose handlers. The
 * default `contractCode` matters, because without one a declined quote sends no `cancel` request.
 */
const createQuote = (options: Partial<Options> = {}) => {
  const scope = effectScope()
  return { scope, ...scope.run(() => useOptionQuote({ productType: 3, contractCode: 'c3105', ...options }))! }
}

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  sentRequests = []
  // Two replies without a price come before the offer. With the default pause of 1000 ms, the
  // polls run at 0, 1000 and 2000 ms, and the third gets the price.
  replies = { sendFixPriceRequest: [ok('D1')], queryFixPrice: [ok(), ok(), ok(offer)], cancel: [ok()] }
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const endpoint = url.split('/').at(-1)!
    sentRequests.push({ endpoint, body: JSON.parse(init.body as string) })
    const nextReplies = replies[endpoint]
    // Taking a reply shortens the queue until one is left, which then answers every further
    // request. A queue must therefore never be empty.
    const reply = nextReplies.length > 1 ? nextReplies.shift() : nextReplies[0]
    // A queued `Error` makes `fetch` itself reject, as it does when the connection is lost,
    // whereas a refusal is a normal response with another code.
    if (reply instanceof Error) throw reply
    return new Response(JSON.stringify(reply))
  })
})
afterEach(() => vi.useRealTimers())

it('requests a quote, waits for the price and buys at it', async () => {
  const { requestQuote, accept, quote, secondsLeft } = createQuote()
  const received = requestQuote(request)
  await vi.advanceTimersByTimeAsync(2000)
  await expect(received).resolves.toEqual(offer)
  expect(getSentBodies('sendFixPriceRequest')).toEqual([{ ...request, optionProductType: '期货二次点' }])
  expect(getSentBodies('queryFixPrice')).toEqual(Array(3).fill({ deliveryId: 'D1', productType: 3 }))
  expect(secondsLeft.value).toBe(15)

  replies.renewalContract = [ok({ id: 'C9' })]
  const buy = () => accept((acceptedQuote, deliveryId) => renewalContract({ ...request, deliveryId, ...acceptedQuote }))
  // Both calls start before either gets a response. `accept` sets its flag before it first waits,
  // so the second call is rejected and only one purchase is sent.
  const [bought, secondTap] = await Promise.allSettled([buy(), buy()])
  expect(bought).toMatchObject({ value: { data: { id: 'C9' } } })
  expect(secondTap).toMatchObject({ reason: new Cancelled() })
  expect(getSentBodies('renewalContract')).toEqual([{ ...request, deliveryId: 'D1', ...offer }])

  // This goes far beyond the 15 seconds of the offer: a countdown that was still running would
  // have expired by now.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(quote.value).toBeUndefined()
  expect(getSentBodies('cancel')).toEqual([])
})

const announcedText = () => [...document.querySelectorAll('[role=status]')].map(({ textContent }) => textContent).join('')

it('announces that a quote is about to expire, but not for trial quotes without countdown', async () => {
  replies.queryFixPrice = [ok(offer)]
  replies.sendFixPriceRequestForTrial = [ok('D1')]
  for (const [options, words] of [
    [{ isTrial: true }, ['', '']],
    [{}, ['还剩5秒', '报价已过期']],
    [{ isTrial: true, expires: true }, ['还剩5秒', '报价已过期']],
  ] as const) {
    await createQuote(options).requestQuote(request)
    // After 10.5 of 15 seconds, the warning is due but the quote is still valid. The next 4.5
    // seconds reach the end exactly.
    await vi.advanceTimersByTimeAsync(10_500)
    const textBeforeEnd = announcedText()
    await vi.advanceTimersByTimeAsync(4500)
    expect([textBeforeEnd, announcedText()]).toEqual(words)
  }
})

it('withdraws a quote once if it wasn’t accepted in time', async () => {
  replies.queryFixPrice = [ok(offer)]
  const { requestQuote, quote } = createQuote()
  await requestQuote(request)
  await vi.advanceTimersByTimeAsync(14_000)
  expect(quote.value).toEqual(offer)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(quote.value).toBeUndefined()
  // Expiry clears the quote before withdrawing it, and `decline` does nothing without a quote, so
  // the remaining time adds no second request.
  expect(getSentBodies('cancel')).toEqual([{ deliveryId: 'D1', contractCode: 'c3105' }])
})

it('keeps the quote without its countdown after the purchase was refused', async () => {
  replies.queryFixPrice = [ok(offer)]
  replies.renewalContract = [{ code: '10001', message: '额度不足' }]
  const { requestQuote, accept, decline, quote, secondsLeft } = createQuote()
  await requestQuote(request)
  await vi.advanceTimersByTimeAsync(5000)
  await expect(accept(() => renewalContract({ ...request, deliveryId: 'D1' }))).resolves.toMatchObject({ message: '额度不足' })
  await vi.advanceTimersByTimeAsync(60_000)
  // `accept` stopped the countdown after 5 of 15 seconds, and a refusal doesn't restart it, so 10
  // stays even a minute later.
  expect([quote.value, secondsLeft.value]).toEqual([offer, 10])
  decline()
  expect(getSentBodies('cancel')).toHaveLength(1)
})

const lostResponse = new TypeError('Failed to fetch')

it('removes the quote if the response to the purchase is lost', async () => {
  replies.queryFixPrice = [ok(offer)]
  replies.renewalContract = [lostResponse]
  const { requestQuote, accept, quote } = createQuote()
  await requestQuote(request)
  await expect(accept(() => renewalContract({ ...request, deliveryId: 'D1' }))).rejects.toBeInstanceOf(NoResponse)
  expect(quote.value).toBeUndefined()
  // The purchase may have reached the backend, so the quote is only removed from the screen and
  // not withdrawn.
  expect(getSentBodies('cancel')).toEqual([])
})

it('with staysVisibleAtZero, keeps the quote for a second after the countdown has reached 0', async () => {
  replies.queryFixPrice = [ok(offer)]
  const { requestQuote, quote, secondsLeft } = createQuote({ staysVisibleAtZero: true })
  await requestQuote(request)
  expect(secondsLeft.value).toBe(15)
  // The internal countdown runs for 16 seconds and the displayed one is a second less. At 15.5
  // seconds it shows 0 while the quote remains; at 16.5 the quote is gone.
  await vi.advanceTimersByTimeAsync(15_500)
  expect([secondsLeft.value, quote.value]).toEqual([0, offer])
  await vi.advanceTimersByTimeAsync(1000)
  expect(quote.value).toBeUndefined()
})

// The last column is the expected `requestCount`. It is 0 only where the quote request itself is
// refused, because the count rises after that reply is accepted.
it.each<[string, object, Partial<Options>, string, number]>([
  ['a refused request', { sendFixPriceRequest: [{ code: '10001', message: '非交易时间' }] }, {}, '非交易时间', 0],
  ['a refusal instead of a price', { queryFixPrice: [ok(), { code: '10001', message: '报价关闭', data: offer }] }, {}, '报价关闭', 1],
  ['no price before the time limit', { queryFixPrice: [ok()] }, {}, '获取报价失败，请重新获取！', 1],
  [
    'a quote without the field that readyField names',
    { queryFixPrice: [ok(offer)] },
    { readyField: 'deliveryQuotePrice' },
    '获取报价失败，请重新获取！',
    1,
  ],
  [
    'a price request whose retries fail too',
    { queryFixPrice: [lostResponse, lostResponse, lostResponse, ok(offer)] },
    {},
    '网络连接不上，请检查信号后再试',
    1,
  ],
])('fails after %s, and the next quote succeeds', async (_case, newReplies, options, message, acceptedRequests) => {
  Object.assign(replies, newReplies)
  const { requestQuote, requestCount } = createQuote(options)
  // The expectation is attached before the clock moves, so that the rejection already has a
  // handler when it occurs.
  const failed = expect(requestQuote(request)).rejects.toMatchObject({ message })
  // Longer than the default time limit of 20 seconds, so that the case that never gets a price
  // ends too.
  await vi.advanceTimersByTimeAsync(22_000)
  await failed
  expect(requestCount.value).toBe(acceptedRequests)
  await vi.advanceTimersByTimeAsync(1)
  expect(document.querySelector('.spinner')).toBeNull()

  // This offer has both price fields, so it also completes the quote in the case with another
  // `readyField`.
  Object.assign(replies, { sendFixPriceRequest: [ok('D2')], queryFixPrice: [ok({ ...offer, deliveryQuotePrice: 36 })] })
  await expect(requestQuote(request)).resolves.toMatchObject(offer)
})

it('with ignoresLostResponses, goes on polling after a lost response', async () => {
  // The same queue ends the quote in the table above. Here the failure counts as a reply without a
  // price, and a later poll gets the offer.
  replies.queryFixPrice = [lostResponse, lostResponse, lostResponse, ok(offer)]
  const received = createQuote({ ignoresLostResponses: true }).requestQuote(request)
  await vi.advanceTimersByTimeAsync(5000)
  await expect(received).resolves.toEqual(offer)
})

it.each([
  ['requested', [ok()]],
  ['shown', [ok(offer)]],
])('withdraws a quote that is being %s when the page closes', async (_case, priceReplies) => {
  replies.queryFixPrice = priceReplies
  const { requestQuote, scope } = createQuote()
  // Stopping the scope rejects a quote that is still being requested, and nothing else handles
  // that rejection.
  requestQuote(request).catch(() => {})
  await vi.advanceTimersByTimeAsync(3000)
  const requestCount = getSentBodies('queryFixPrice').length
  scope.stop()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(getSentBodies('queryFixPrice')).toHaveLength(requestCount)
  // The two cases get here differently: a pending request is withdrawn when its polling is
  // cancelled, a visible quote by `decline`.
  expect(getSentBodies('cancel')).toHaveLength(1)
})

it.each([
  ['C9', 'C9'],
  [{ id: 'C9' }, 'C9'],
  [null, undefined],
])('the purchase %j has the id %s', (purchase, id) => {
  expect(getPurchaseId(purchase as never)).toBe(id)
})

it('doesn’t take an earlier purchase for the new one if it succeeded while the user was reading the quote', async () => {
  const purchases = [{ id: 'P1' }] as Awaited<ReturnType<Parameters<typeof useFindPurchase>[0]>>
  const { rememberPurchases, fetchExisting, findResult } = useFindPurchase(async () => [...purchases])
  await rememberPurchases()
  // The clock must move on, so that the success stored below is later than the first fetch of the
  // ids.
  vi.setSystemTime(Date.now() + 1000)
  purchases.push({ ...purchases[0], id: 'P2' })
  storeSubmission(1, { inputHash: 1, sentAt: 0, expiresAt: 0, succeededAt: Date.now() })
  // `fetchExisting` notices the success and loads the ids again, now P1 and P2, so no new purchase
  // is found. With only P1 remembered, P2 would be returned.
  expect(await findResult({}, await fetchExisting())).toBeUndefined()
})
