import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { getInterest } from '@/api/finance'
import { NoAnswer } from '@/utils/noAnswer'
import type { LoanForm } from './loanForm'
import type { LoanProduct } from './loanProduct'
import { useLoanCost } from './useLoanCost'

vi.mock('@/api/finance')
const ask = vi.mocked(getInterest)
const reply = (data: number) => ({ code: 200, message: '', data }) as Awaited<ReturnType<typeof getInterest>>

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('the interest is that of the amount on the screen, however late an earlier answer comes', async () => {
  const form = reactive({ capital: '50000', loanLife: 6 }) as unknown as LoanForm
  let late!: (answer: Awaited<ReturnType<typeof getInterest>>) => void
  ask.mockReturnValueOnce(new Promise((resolve) => (late = resolve)))
  const { interest } = effectScope().run(() => useLoanCost({} as LoanProduct, 4.35, form, () => true))!
  await vi.advanceTimersByTimeAsync(400)

  form.capital = '80000'
  await nextTick()
  late(reply(1087.5))
  await vi.advanceTimersByTimeAsync(100)
  expect(interest.value).toBe('')

  ask.mockResolvedValue(reply(1740))
  await vi.advanceTimersByTimeAsync(300)
  expect(interest.value).toBe(1740)

  // No figure isn't no interest, nor is what comes with a refusal.
  for (const [index, answer] of [reply(null as never), reply({} as never), { ...reply(0), code: 500 }].entries()) {
    ask.mockResolvedValue(answer)
    form.loanLife = 12 + index
    await vi.advanceTimersByTimeAsync(400)
    expect(interest.value).toBe('')
  }
})

test('a refused interest keeps nobody from applying, one without an answer holds up a single tap', async () => {
  const form = reactive({ capital: '50000', loanLife: 6 }) as unknown as LoanForm
  ask.mockRejectedValue(new NoAnswer('offline'))
  const cost = effectScope().run(() => useLoanCost({} as LoanProduct, 4.35, form, () => true))!
  await vi.advanceTimersByTimeAsync(400)
  expect([cost.asking.value, cost.interest.value]).toEqual([false, ''])
  await expect(cost.askAtTap()).rejects.toThrow(NoAnswer)
  await cost.askAtTap()
  expect(cost.interest.value).toBe('')

  ask.mockResolvedValue({ ...reply(0), code: 500 })
  await cost.askAtTap()
  expect(cost.interest.value).toBe('')
  ask.mockRejectedValue(new NoAnswer('offline'))
  await expect(cost.askAtTap()).rejects.toThrow(NoAnswer)
})
