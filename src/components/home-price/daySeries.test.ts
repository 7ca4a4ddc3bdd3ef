/*
 * Checks the prices behind the chart and the range of its axis.
 */
import { expect, test } from 'vitest'
import { daySeries, priceRange } from './daySeries'

const row = (publishTime: string, price?: string) => ({ publishTime, price })

test('a day is shown by its latest price, from the oldest day to the newest, days without a price left out', () => {
  const series = daySeries([
    row('2026-12-03 15:00', '1.2456'),
    row('2026-12-03 08:00', '1.2000'),
    row('2026-12-02 08:00'),
    row('2026-12-01 08:00', '1.2100'),
  ])
  expect(series.map(({ price }) => price)).toEqual([1.21, 1.2456])
})

test('the axis brackets the prices', () => {
  const range = (...prices: number[]) => priceRange(prices.map((price) => ({ time: '', price })))
  expect(range(1.21, 1.2345, 1.2456)).toEqual([1.14, 1.3])
  // 0.94 is a whole hundredth already and stays, while 1 / 0.96 = 1.0417 is rounded up to 1.05.
  expect(range(1)).toEqual([0.94, 1.05])
  // Without prices, Math.min would give Infinity, hence the fixed range.
  expect(range()).toEqual([0, 1])
})
