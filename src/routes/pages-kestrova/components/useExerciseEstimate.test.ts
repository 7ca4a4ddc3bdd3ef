import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { getSubscribePowerInfo } from '@/api/kestrova'
import { exerciseModeOf } from './settlementRows'
import { hasPrices, useExerciseEstimate } from './useExerciseEstimate'

vi.mock('@/api/kestrova')
const ask = vi.mocked(getSubscribePowerInfo)
const price = (estimatedSettlementPrice: number) => ({ code: '10000', message: '', data: { estimatedSettlementPrice } })

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

test('what is traded and how decides on the prices that are needed', () => {
  const needed = ([direction, mode]: (1 | 2 | undefined)[]) => {
    const exercise = exerciseModeOf(direction, mode)
    const enough = [{ futures: '2300' }, { futures: '', spot: 2200 }, { futures: '2300', spot: 2200 }, { futures: '999', spot: 2200 }]
    return enough.map((prices) => Number(hasPrices(exercise, prices))).join('')
  }
  expect(
    (
      [
        [2, 1],
        [2, 2],
        [1, 1],
        [1, 2],
        [undefined, 1],
      ] as const
    ).map((pair) => needed([...pair])),
  ).toEqual(['1010', '0111', '0010', '0111', '0000'])
})

test('only the last price that was typed is asked for, and the estimate counts only for it', async () => {
  const prices = reactive({ futures: '', spot: undefined })
  const { estimate, isCurrent } = effectScope().run(() =>
    useExerciseEstimate(
      'SG1',
      () => 1,
      () => prices,
    ),
  )!
  ask.mockResolvedValue(price(2290))
  for (const typed of ['2', '23', '230', '2300']) {
    prices.futures = typed
    await vi.advanceTimersByTimeAsync(100)
  }
  await vi.advanceTimersByTimeAsync(500)
  expect(ask.mock.calls).toEqual([[{ subscribeNo: 'SG1', pointPrice: '', futuresPointPrice: '2300' }]])
  expect(isCurrent.value).toBe(true)

  // An answer to an older question changes nothing.
  let late!: (answer: ReturnType<typeof price>) => void
  ask.mockReturnValueOnce(new Promise((resolve) => (late = resolve)))
  prices.futures = '2310'
  await vi.advanceTimersByTimeAsync(500)
  prices.futures = '2320'
  await nextTick()
  late(price(1))
  await vi.advanceTimersByTimeAsync(100)
  expect([estimate.value?.estimatedSettlementPrice, isCurrent.value]).toEqual([2290, false])
  ask.mockResolvedValue(price(2270))
  await vi.advanceTimersByTimeAsync(500)
  expect([estimate.value?.estimatedSettlementPrice, isCurrent.value]).toEqual([2270, true])
  prices.futures = '232'
  await nextTick()
  expect([estimate.value, isCurrent.value]).toEqual([undefined, false])
})
