import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { navigateBack, navigateTo } from '@/navigation'
import { confirmCurrentTerms } from './confirmCurrentTerms'
import { delay } from './delay'

interface Price {
  yuan: number
}

const ask = vi.fn<() => Promise<Price>>()
const question = vi.fn<(price: Price, changed: string) => Promise<boolean>>()
const prices = (...list: number[]) => list.forEach((yuan) => ask.mockResolvedValueOnce({ yuan }))
/** Says yes after so many seconds. */
const reads = (seconds: number) =>
  question.mockImplementationOnce(() => new Promise((resolve) => setTimeout(() => resolve(true), seconds * 1000)))
/** What was asked of the seller, with a "!" where it had changed. */
const asked = () => question.mock.calls.map(([{ yuan }, changed]) => `${yuan}${changed && '!'}`)

const agree = (read?: Price) =>
  confirmCurrentTerms({ fetchTerms: ask, askUser: question, shownTerms: read, describe: ({ yuan }) => `${yuan}元` })

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  navigateTo('/pages-my/bank/index')
})
afterEach(() => vi.useRealTimers())

test.each([
  ['a quick yes stands', [2253, 2243], [2], 2253, ['2253']],
  ['a slow one too, if nothing has changed', [2253, 2253], [60], 2253, ['2253']],
  ['what changed meanwhile is asked for once more', [2253, 2243, 2243], [3600, 60], 2243, ['2253', '2243!']],
])('%s', async (_, known, seconds, price, questions) => {
  prices(...known)
  seconds.forEach(reads)
  const answer = agree()
  await vi.runAllTimersAsync()
  expect([await answer, asked()]).toEqual([{ yuan: price }, questions])
})

test('a price that took three seconds to arrive isn’t fetched again after a quick confirmation', async () => {
  ask.mockImplementation(async () => {
    await delay(3000)
    return { yuan: 2253 }
  })
  reads(3)
  const answer = agree()
  await vi.runAllTimersAsync()
  expect([await answer, ask.mock.calls.length]).toEqual([{ yuan: 2253 }, 1])
})

test('a new clock time in the text is no change of the price', async () => {
  const texts = ['截至18:30:26，价格为2253元/吨', '截至18:31:27，价格为2253元/吨']
  const question = vi.fn(() => delay(60_000).then(() => true))
  const answer = confirmCurrentTerms({ fetchTerms: async () => texts.shift() ?? '', describe: String, askUser: question })
  await vi.runAllTimersAsync()
  expect([await answer, question.mock.calls.length]).toEqual(['截至18:31:27，价格为2253元/吨', 1])
})

test('what the page named is only asked about if it is another one by now', async () => {
  prices(2253, 2243)
  reads(1)
  expect([await agree({ yuan: 2253 }), asked()]).toEqual([{ yuan: 2253 }, []])
  const answer = agree({ yuan: 2253 })
  await vi.runAllTimersAsync()
  expect([await answer, asked()]).toEqual([{ yuan: 2243 }, ['2243!']])
})

test('without an answer, and on another page, nobody has agreed', async () => {
  prices(2253)
  ask.mockRejectedValueOnce(new Error('offline'))
  reads(60)
  const lost = agree()
  const failure = expect(lost).rejects.toThrow('offline')
  await vi.runAllTimersAsync()
  await failure

  prices(2253, 2253)
  question.mockImplementationOnce(async () => {
    vi.advanceTimersByTime(60_000)
    navigateBack()
    return true
  })
  await expect(agree()).rejects.toThrow('没有提交')
})
