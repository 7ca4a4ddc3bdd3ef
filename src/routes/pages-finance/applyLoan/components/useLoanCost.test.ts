/*
 * Checks that the interest estimate follows the latest form values and stays empty when no usable
 * number arrives. Fake timers replace the 400 ms wait between a form change and its request, so
 * the tests advance the clock to send one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { getInterest } from '@/api/finance'
import { NoResponse } from '@/utils/noResponse'
import type { LoanForm } from './loanForm'
import type { LoanProduct } from './loanProduct'
import { useLoanCost } from './useLoanCost'

vi.mock('@/api/finance')
const interestRequest = vi.mocked(getInterest)
const reply = (data: number) => ({ code: 200, message: '', data }) as Awaited<ReturnType<typeof getInterest>>

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('ignores a late response for an earlier amount', async () => {
  const form = reactive({ capital: '50000', loanLife: 6 }) as unknown as LoanForm
  let sendLateReply!: (reply: Awaited<ReturnType<typeof getInterest>>) => void
  interestRequest.mockReturnValueOnce(new Promise((resolve) => (sendLateReply = resolve)))
  // The scope gives the watcher and `onScopeDispose` an owner, because no component is mounted
  // here.
  const { interest } = effectScope().run(() => useLoanCost({} as LoanProduct, 4.35, form, () => true))!
  await vi.advanceTimersByTimeAsync(400)

  form.capital = '80000'
  // Lets the watcher see 80000 and restart the timer before the reply for 50000 arrives.
  await nextTick()
  sendLateReply(reply(1087.5))
  await vi.advanceTimersByTimeAsync(100)
  expect(interest.value).toBe('')

  interestRequest.mockResolvedValue(reply(1740))
  // Together with the 100 ms above, this completes the 400 ms since the change, so the second
  // request goes out now.
  await vi.advanceTimersByTimeAsync(300)
  expect(interest.value).toBe(1740)

  // If the response contains no number or reports an error, the interest is unknown, not 0.
  for (const [index, invalidReply] of [reply(null as never), reply({} as never), { ...reply(0), code: 500 }].entries()) {
    interestRequest.mockResolvedValue(invalidReply)
    // Terms of 12, 13 and 14 months differ from each other, so each pass triggers the watcher,
    // which clears the interest and schedules a request.
    form.loanLife = 12 + index
    await vi.advanceTimersByTimeAsync(400)
    expect(interest.value).toBe('')
  }
})

test('continues without the interest if the backend reports an error, or if two requests get no response', async () => {
  const form = reactive({ capital: '50000', loanLife: 6 }) as unknown as LoanForm
  interestRequest.mockRejectedValue(new NoResponse('offline'))
  const cost = effectScope().run(() => useLoanCost({} as LoanProduct, 4.35, form, () => true))!
  await vi.advanceTimersByTimeAsync(400)
  expect([cost.isCalculating.value, cost.interest.value]).toEqual([false, ''])
  // The failed request in the background doesn't count as an attempt, so this first explicit call
  // still rejects and only the next one continues.
  await expect(cost.ensureInterestLoaded()).rejects.toThrow(NoResponse)
  await cost.ensureInterestLoaded()
  expect(cost.interest.value).toBe('')

  interestRequest.mockResolvedValue({ ...reply(0), code: 500 })
  // An error reply still counts as a response and resets the memory of the earlier failure, so the
  // next missing response rejects again.
  await cost.ensureInterestLoaded()
  expect(cost.interest.value).toBe('')
  interestRequest.mockRejectedValue(new NoResponse('offline'))
  await expect(cost.ensureInterestLoaded()).rejects.toThrow(NoResponse)
})
