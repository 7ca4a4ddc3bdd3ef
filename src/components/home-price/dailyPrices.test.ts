/*
 * Checks how price rows become one price a day, and how the axis range and the spoken description
 * follow from these.
 */
import { expect, test } from 'vitest'
import { toDailyPrices, getPriceRange, describeTrend } from './dailyPrices'

const row = (publishTime: string, price?: string) => ({ publishTime, price })

test('takes the latest price of each day, sorts by day, and leaves out days without a price', () => {
  const series = toDailyPrices([
    row('2026-12-03 15:00', '1.2456'),
    row('2026-12-03 08:00', '1.2000'),
    row('2026-12-02 08:00'),
    row('2026-12-01 08:00', '1.2100'),
  ])
  expect(series.map(({ price }) => price)).toEqual([1.21, 1.2456])
})

test('the axis covers all prices', () => {
  const range = (...prices: number[]) => getPriceRange(prices.map((price) => ({ time: '', price })))
  // 1.21 × 0.94 = 1.1374 is rounded up to 1.14, and 1.2456 / 0.96 = 1.2975 to 1.3.
  expect(range(1.21, 1.2345, 1.2456)).toEqual([1.14, 1.3])
  expect(range(1)).toEqual([0.94, 1.05])
  expect(range()).toEqual([0, 1])
})

test('describes the trend in words', () => {
  const describe = (...prices: number[]) => describeTrend(prices.map((price, index) => ({ time: `2026-12-0${index + 1} 08:00`, price })))
  // Only the first and last price count: 1.2456 − 1.21 = 0.0356. The 1.3 in between has no effect.
  expect(describe(1.21, 1.3, 1.2456)).toBe('12月3日每斤1.2456元，和12月1日相比涨了0.0356元')
  expect(describe(1.21, 1.2)).toBe('12月2日每斤1.2000元，和12月1日相比跌了0.0100元')
  expect(describe(1.21, 1.21)).toBe('12月2日每斤1.2100元，和12月1日相比没有变化')
  expect(describe(1.21)).toBe('12月1日每斤1.2100元')
})
