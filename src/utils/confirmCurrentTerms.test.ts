import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { navigateBack, navigateTo } from '@/navigation'
import { confirmCurrentTerms } from './confirmCurrentTerms'
import { delay } from './delay'
import { recordTap } from './userIntent'

interface Price {
  yuan: number
}

const fetchTerms = vi.fn<() => Promise<Price>>()
const askUser = vi.fn<(price: Price, changeNotice: string) => Promise<boolean>>()
const queuePrices = (...list: number[]) => list.forEach((yuan) => fetchTerms.mockResolvedValueOnce({ yuan }))
/** Lets the user confirm the next dialog after this time. */
const confirmAfter = (seconds: number) =>
  askUser.mockImplementationOnce(() => new Promise((resolve) => setTimeout(() => resolve(true), seconds * 1000)))
/** The prices that the dialogs showed, with a "!" if the dialog said that the price had changed. */
const shownPrices = () => askUser.mock.calls.map(([{ yuan }, changeNotice]) => `${yuan}${changeNotice && '!'}`)

const confirmPrice = (shownTerms?: Price) => confirmCurrentTerms({ fetchTerms, askUser, shownTerms, describe: ({ yuan }) => `${yuan}元` })

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  navigateTo('/pages-my/bank/index')
})
afterEach(() => vi.useRealTimers())

test.each([
  ['accepts a quick confirmation', [2253, 2243], [2], 2253, ['2253']],
  ['accepts a slow confirmation if the price hasn’t changed', [2253, 2253], [60], 2253, ['2253']],
  ['asks again if the price changed before a slow confirmation', [2253, 2243, 2243], [3600, 60], 2243, ['2253', '2243!']],
])('%s', async (_, fetchedPrices, seconds, acceptedPrice, dialogs) => {
  queuePrices(...fetchedPrices)
  seconds.forEach(confirmAfter)
  const result = confirmPrice()
  await vi.runAllTimersAsync()
  expect([await result, shownPrices()]).toEqual([{ yuan: acceptedPrice }, dialogs])
})

test('doesn’t fetch the price again after a quick confirmation, even if the response took three seconds', async () => {
  fetchTerms.mockImplementation(async () => {
    await delay(3000)
    return { yuan: 2253 }
  })
  confirmAfter(3)
  const result = confirmPrice()
  await vi.runAllTimersAsync()
  expect([await result, fetchTerms.mock.calls.length]).toEqual([{ yuan: 2253 }, 1])
})

test('doesn’t ask again if only the clock time in the text has changed', async () => {
  const texts = ['截至18:30:26，价格为2253元/吨', '截至18:31:27，价格为2253元/吨']
  const askUser = vi.fn(() => delay(60_000).then(() => true))
  const result = confirmCurrentTerms({ fetchTerms: async () => texts.shift() ?? '', describe: String, askUser })
  await vi.runAllTimersAsync()
  expect([await result, askUser.mock.calls.length]).toEqual(['截至18:31:27，价格为2253元/吨', 1])
})

test('opens no dialog if the price is still the one on the page', async () => {
  queuePrices(2253, 2243)
  confirmAfter(1)
  expect([await confirmPrice({ yuan: 2253 }), shownPrices()]).toEqual([{ yuan: 2253 }, []])
  const result = confirmPrice({ yuan: 2253 })
  await vi.runAllTimersAsync()
  expect([await result, shownPrices()]).toEqual([{ yuan: 2243 }, ['2243!']])
})

test('rejects if the second request fails or if the user has left the page', async () => {
  queuePrices(2253)
  fetchTerms.mockRejectedValueOnce(new Error('offline'))
  confirmAfter(60)
  const failedConfirmation = confirmPrice()
  const assertion = expect(failedConfirmation).rejects.toThrow('offline')
  await vi.runAllTimersAsync()
  await assertion

  queuePrices(2253, 2253)
  askUser.mockImplementationOnce(async () => {
    vi.advanceTimersByTime(60_000)
    navigateBack()
    return true
  })
  await expect(confirmPrice()).rejects.toThrow('没有提交')
})

test('a double tap on the first dialog can’t confirm the changed price in the second one', async () => {
  queuePrices(2253, 2243)
  let tappedAt = 0
  askUser.mockImplementationOnce(async () => {
    await delay(60_000)
    recordTap()
    tappedAt = Date.now()
    return true
  })
  let askedAgainAt = 0
  askUser.mockImplementationOnce(async () => ((askedAgainAt = Date.now()), false))
  const result = confirmPrice()
  await vi.runAllTimersAsync()
  expect([await result, askedAgainAt - tappedAt]).toEqual([undefined, 1000])
})

test('doesn’t ask again if the user leaves the page while a double tap could still confirm', async () => {
  navigateTo('/pages-my/bank/index')
  queuePrices(2253, 2243)
  askUser.mockImplementationOnce(async () => {
    await delay(60_000)
    recordTap()
    setTimeout(navigateBack, 500)
    return true
  })
  const outcome = confirmPrice().catch((failure) => failure.message)
  await vi.runAllTimersAsync()
  expect([await outcome, askUser.mock.calls.length]).toEqual(['cancelled', 1])
})
