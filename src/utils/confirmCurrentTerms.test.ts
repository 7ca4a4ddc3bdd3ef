/*
 * Plays whole confirmations through `confirmCurrentTerms` with a mocked request, a mocked dialog
 * and fake time. Each test queues the prices that successive requests return and the seconds that
 * the user takes for each answer, then runs the timers and compares the accepted price with the
 * dialogs shown. The waits matter in relation to the five seconds after which terms are fetched
 * again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { navigateBack, navigateTo } from '@/navigation'
import { Cancelled } from './cancelled'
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
  askUser.mockImplementationOnce(async () => {
    await delay(seconds * 1000)
    // The mocked dialog has no button to press, so the tap is recorded by hand just before the
    // answer.
    recordTap()
    return true
  })
/** The prices that the dialogs showed, with a "!" if the dialog said that the price had changed. */
const shownPrices = () => askUser.mock.calls.map(([{ yuan }, changeNotice]) => `${yuan}${changeNotice && '!'}`)

const confirmPrice = (shownTerms?: Price) => confirmCurrentTerms({ fetchTerms, askUser, shownTerms, describe: ({ yuan }) => `${yuan}元` })

// The reset also drops queued prices that a test didn't use, such as 2243 in the first case below.
// The opened page is the one that the last tests leave.
beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  navigateTo('/pages-my/bank/index')
})
afterEach(() => vi.useRealTimers())

// In the last case, 3600 seconds exceed the limit, so 2243 is fetched and a second dialog opens.
// Its answer takes 60 seconds, again too long, so a third request is needed; it returns 2243 once
// more, which ends the loop without another dialog.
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

// Request and answer take six seconds together, but the age counts from the arrival of the
// response, so it is only three.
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

// Without their clock times both texts are equal, so the newer one is returned without a second
// dialog.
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

test('rejects if the second request fails', async () => {
  queuePrices(2253)
  fetchTerms.mockRejectedValueOnce(new Error('offline'))
  confirmAfter(60)
  // The expectation is attached before the timers run, so that the rejection is already handled
  // when it occurs.
  const assertion = expect(confirmPrice()).rejects.toThrow('offline')
  await vi.runAllTimersAsync()
  await assertion
})

test.each([
  ['before the question, the user reads nothing, because nothing was to be submitted', 1, 0, undefined],
  ['after a confirmation, the user reads that nothing was submitted', 2, 1, '您已离开页面，这一次没有提交'],
])('if the user leaves during a request %s', async (_case, leftRequest, questionCount, message) => {
  fetchTerms.mockImplementation(async () => {
    if (fetchTerms.mock.calls.length === leftRequest) navigateBack()
    return { yuan: 2253 }
  })
  confirmAfter(60)
  const assertion = expect(confirmPrice()).rejects.toThrow(Cancelled)
  await vi.advanceTimersByTimeAsync(61_000)
  await assertion
  expect([askUser.mock.calls.length, document.querySelector('.toast')?.textContent]).toEqual([questionCount, message])
})
