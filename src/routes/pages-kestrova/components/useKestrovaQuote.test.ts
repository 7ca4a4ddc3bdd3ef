/*
 * Runs quote requests from a mounted page against a mocked backend and a fake clock. An enquiry
 * number comes first, then its result is polled until a price, a failure, too many retries or
 * leaving the page ends the wait. The mocked dialog records its texts, so the tests can also tell
 * that none was shown.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { getInquiryResultBySubscribeNo, getInquirySubscribeNo, invalidInquiryBySubscribeNo } from '@/api/kestrova'
import type { Enquiry, Quote } from '@/api/kestrova'
import { navigateBack, navigateTo, topPage } from '@/navigation'
import { providePage } from '@/navigation/events'
import { openDialog } from '@/utils/dialog'
import { useKestrovaQuote } from './useKestrovaQuote'

vi.mock('@/api/kestrova')
vi.mock('@/utils/dialog', () => ({ openDialog: vi.fn() }))

const ok = <T>(data: T) => ({ code: '10000', message: '', data })
const quote = (status: number, margin = 60) => ok({ status, margin, subscribeQuantity: 100 } as Quote)
const getQuoteResult = vi.mocked(getInquiryResultBySubscribeNo)
const shownTexts = () => vi.mocked(openDialog).mock.calls.map(([{ content }]) => content)

/** Opens a new page and requests a quote there. */
function requestQuote(): Promise<Quote | undefined> {
  navigateTo('/pages-my/bank/index')
  const page = topPage()!
  let requestFromPage!: ReturnType<typeof useKestrovaQuote>
  // The composable runs in a child of the component that provides the page, because a Vue
  // component can't inject what it provides itself.
  const form = { setup: () => ((requestFromPage = useKestrovaQuote()), () => null) }
  createApp({ setup: () => (providePage(page), () => h(form)) }).mount(document.createElement('div'))
  return requestFromPage({} as Enquiry, 'lock')
}

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  vi.mocked(getInquirySubscribeNo).mockResolvedValue(ok({ subscribeNo: 'XJ1' }))
  vi.mocked(invalidInquiryBySubscribeNo).mockResolvedValue(ok(null))
  return () => vi.useRealTimers()
})

test('returns the quote as soon as its price is set', async () => {
  // Neither a quote with status 1 nor a reply without data ends the polling.
  getQuoteResult.mockResolvedValueOnce(quote(1)).mockResolvedValueOnce(ok(null)).mockResolvedValue(quote(2))
  const quotePromise = requestQuote()
  await vi.advanceTimersByTimeAsync(2100)
  // The reply has no total, so it is calculated: 60 × 100 = 6000.
  expect(await quotePromise).toMatchObject({ status: 2, marginTotalAmount: 6000 })
  expect(getQuoteResult.mock.calls).toEqual(Array(3).fill(['XJ1', 'lock']))
})

// The number is the expected count of result requests. Failures stop at the first, but an unset
// price allows 60 retries after it, hence 61. A margin of 0 gives a total of 0, which counts as no
// quote.
test.each([
  ['the enquiry fails', quote(5), 1, '询价异常请联系管理员'],
  ['the quote has no margin', quote(2, 0), 1, '没有获取到报价，请再试一次'],
  ['the backend refuses', { code: '10001', message: '不在交易时间', data: null }, 1, '不在交易时间'],
  ['the price is never set', quote(1), 61, '询价超时，请稍后再试'],
])('returns no quote and shows the reason when %s', async (_, reply, requestCount, text) => {
  getQuoteResult.mockResolvedValue(reply)
  const quotePromise = requestQuote()
  await vi.advanceTimersByTimeAsync(90_000)
  expect(await quotePromise).toBeUndefined()
  expect([getQuoteResult.mock.calls.length, shownTexts()]).toEqual([requestCount, [text]])
})

test('withdraws the enquiry when the user leaves the page', async () => {
  getQuoteResult.mockResolvedValue(quote(1))
  // Handles the rejection from the start, since it happens as soon as the page is left.
  const quotePromise = requestQuote().catch(({ name }) => name)
  await vi.advanceTimersByTimeAsync(1500)
  navigateBack()
  expect(await quotePromise).toBe('Cancelled')
  expect(invalidInquiryBySubscribeNo).toHaveBeenCalledExactlyOnceWith('XJ1')
  await vi.advanceTimersByTimeAsync(5000)
  // The count stays at 2 after another five seconds, and a cancellation opens no dialog.
  expect([getQuoteResult.mock.calls.length, shownTexts()]).toEqual([2, []])
})
