import type { PriceRow } from '@/store/home.store'
import { date } from '@/utils/format'

export interface DayPrice {
  /** Such as "2026-12-03 08:00". */
  time: string
  price: number
}

/** Returns the latest price of each day, from the oldest day to the newest. `rows` has to start with the newest price. */
export function toDailyPrices(rows: PriceRow[]): DayPrice[] {
  const days = new Map<string, DayPrice>()
  for (const row of rows) {
    const day = (row.activeTime || row.publishTime || '').slice(0, 10)
    if (row.price && !days.has(day)) days.set(day, { time: row.publishTime, price: Number(row.price) })
  }
  return [...days.values()].reverse()
}

/** Returns the minimum and maximum of the price axis, rounded to two decimals, with some space below and above the prices. */
export function getPriceRange(series: DayPrice[]): [min: number, max: number] {
  if (!series.length) return [0, 1]
  const prices = series.map(({ price }) => price)
  const roundUp = (value: number) => Math.ceil(Number((value * 100).toFixed(6))) / 100
  return [roundUp(Math.min(...prices) * 0.94), roundUp(Math.max(...prices) / 0.96)]
}

/** Describes the chart for screen readers. */
export function describeTrend(series: DayPrice[]): string {
  const [first, last] = [series[0], series[series.length - 1]]
  const change = last.price - first.price
  const newest = `${date(last.time, 'M月D日')}每斤${last.price.toFixed(4)}元`
  if (series.length < 2) return newest
  const since = `和${date(first.time, 'M月D日')}相比`
  return `${newest}，${since}${change ? `${change > 0 ? '涨' : '跌'}了${Math.abs(change).toFixed(4)}元` : '没有变化'}`
}
