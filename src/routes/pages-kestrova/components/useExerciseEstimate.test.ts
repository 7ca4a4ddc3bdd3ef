/*
 * Checks which prices an exercise needs, and when an estimate is requested, kept or dropped while
 * the user types. The backend call is mocked and the clock is fake, so a test changes the reactive
 * prices, advances the time and then looks at the estimate and its `isCurrent` flag.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { getSubscribePowerInfo } from '@/api/kestrova'
import { getExerciseMode } from './settlementRows'
import { hasPrices, useExerciseEstimate } from './useExerciseEstimate'

vi.mock('@/api/kestrova')
const getEstimate = vi.mocked(getSubscribePowerInfo)
const estimateReply = (estimatedSettlementPrice: number) => ({ code: '10000', message: '', data: { estimatedSettlementPrice } })

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

test('the trade direction and the price mode decide which prices are needed', () => {
  // Each digit tells whether one price set suffices. For [2, 1] only the futures price counts:
  // '2300' passes in sets one and three, while the empty price and '999' stay below the minimum of
  // 1000, which gives 1010.
  const sufficientPrices = ([direction, mode]: (1 | 2 | undefined)[]) => {
    const exercise = getExerciseMode(direction, mode)
    const priceSets = [{ futures: '2300' }, { futures: '', spot: 2200 }, { futures: '2300', spot: 2200 }, { futures: '999', spot: 2200 }]
    return priceSets.map((prices) => Number(hasPrices(exercise, prices))).join('')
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
    ).map((pair) => sufficientPrices([...pair])),
  ).toEqual(['1010', '0111', '0010', '0111', '0000'])
})

test('requests an estimate only for the last typed price, and ignores outdated estimates', async () => {
  const prices = reactive({ futures: '', spot: undefined })
  const { estimate, isCurrent } = effectScope().run(() =>
    useExerciseEstimate(
      'SG1',
      () => 1,
      () => prices,
    ),
  )!
  getEstimate.mockResolvedValue(estimateReply(2290))
  for (const typed of ['2', '23', '230', '2300']) {
    prices.futures = typed
    // 100 ms is shorter than the typing delay of 500 ms, so each new price restarts the timer.
    await vi.advanceTimersByTimeAsync(100)
  }
  await vi.advanceTimersByTimeAsync(500)
  expect(getEstimate.mock.calls).toEqual([[{ subscribeNo: 'SG1', pointPrice: '', futuresPointPrice: '2300' }]])
  expect(isCurrent.value).toBe(true)

  // The response to an outdated request is ignored.
  let resolveOldRequest!: (reply: ReturnType<typeof estimateReply>) => void
  getEstimate.mockReturnValueOnce(new Promise((resolve) => (resolveOldRequest = resolve)))
  prices.futures = '2310'
  await vi.advanceTimersByTimeAsync(500)
  prices.futures = '2320'
  // Lets the watcher run, which cancels the running request before its reply arrives.
  await nextTick()
  resolveOldRequest(estimateReply(1))
  await vi.advanceTimersByTimeAsync(100)
  expect([estimate.value?.estimatedSettlementPrice, isCurrent.value]).toEqual([2290, false])
  getEstimate.mockResolvedValue(estimateReply(2270))
  await vi.advanceTimersByTimeAsync(500)
  expect([estimate.value?.estimatedSettlementPrice, isCurrent.value]).toEqual([2270, true])
  // 232 is below the minimum, so the estimate is cleared at once instead of staying until a new
  // one arrives.
  prices.futures = '232'
  await nextTick()
  expect([estimate.value, isCurrent.value]).toEqual([undefined, false])
})
