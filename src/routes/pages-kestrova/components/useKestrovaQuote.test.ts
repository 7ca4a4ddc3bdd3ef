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
const result = vi.mocked(getInquiryResultBySubscribeNo)
const told = () => vi.mocked(openDialog).mock.calls.map(([{ content }]) => content)

/** Asks on a page of its own. */
function ask(): Promise<Quote | undefined> {
  navigateTo('/pages-my/bank/index')
  const page = topPage()!
  let askPrice!: ReturnType<typeof useKestrovaQuote>
  const form = { setup: () => ((askPrice = useKestrovaQuote()), () => null) }
  createApp({ setup: () => (providePage(page), () => h(form)) }).mount(document.createElement('div'))
  return askPrice({} as Enquiry, 'lock')
}

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  vi.mocked(getInquirySubscribeNo).mockResolvedValue(ok({ subscribeNo: 'XJ1' }))
  vi.mocked(invalidInquiryBySubscribeNo).mockResolvedValue(ok(null))
  return () => vi.useRealTimers()
})

test('the price is there as soon as it stands', async () => {
  result.mockResolvedValueOnce(quote(1)).mockResolvedValueOnce(ok(null)).mockResolvedValue(quote(2))
  const price = ask()
  await vi.advanceTimersByTimeAsync(2100)
  expect(await price).toMatchObject({ status: 2, marginTotalAmount: 6000 })
  expect(result.mock.calls).toEqual(Array(3).fill(['XJ1', 'lock']))
})

test.each([
  ['nobody quotes', quote(5), 1, '询价异常请联系管理员'],
  ['it says no cost', quote(2, 0), 1, '没有获取到报价，请再试一次'],
  ['the backend refuses', { code: '10001', message: '不在交易时间', data: null }, 1, '不在交易时间'],
  ['it never stands', quote(1), 61, '询价超时，请稍后再试'],
])('there is none when %s, and the customer reads why', async (_, answer, questions, text) => {
  result.mockResolvedValue(answer)
  const price = ask()
  await vi.advanceTimersByTimeAsync(90_000)
  expect(await price).toBeUndefined()
  expect([result.mock.calls.length, told()]).toEqual([questions, [text]])
})

test('whoever has left doesn’t want it any more', async () => {
  result.mockResolvedValue(quote(1))
  const price = ask().catch(({ name }) => name)
  await vi.advanceTimersByTimeAsync(1500)
  navigateBack()
  expect(await price).toBe('Cancelled')
  expect(invalidInquiryBySubscribeNo).toHaveBeenCalledExactlyOnceWith('XJ1')
  await vi.advanceTimersByTimeAsync(5000)
  expect([result.mock.calls.length, told()]).toEqual([2, []])
})
