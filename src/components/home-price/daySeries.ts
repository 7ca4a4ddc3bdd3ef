import type { PriceRow } from '@/store/home.store'
import { date } from '@/utils/format'

export interface DayPrice {
  /** "YYYY-MM-DD HH:mm…" */
  time: string
  price: number
}

/** One price a day, the latest, from the oldest day to the newest. The rows come newest first. */
export function toDailyPrices(rows: PriceRow[]): DayPrice[] {
  const days = new Map<string, DayPrice>()
  for (const row of rows) {
    const day = (row.activeTime || row.publishTime || '').slice(0, 10)
    if (row.price && !days.has(day)) days.set(day, { time: row.publishTime, price: Number(row.price) })
  }
  return [...days.values()].reverse()
}

/** The ends of the value axis: a little air below and above, on whole hundredths. */
export function priceRange(series: DayPrice[]): [min: number, max: number] {
  if (!series.length) return [0, 1]
  const prices = series.map(({ price }) => price)
  const up = (value: number) => Math.ceil(Number((value * 100).toFixed(6))) / 100
  return [up(Math.min(...prices) * 0.94), up(Math.max(...prices) / 0.96)]
}

/** What the line shows, for whoever doesn't see it. */
export function describeTrend(series: DayPrice[]): string {
  const [first, last] = [series[0], series[series.length - 1]]
  const change = last.price - first.price
  const newest = `${date(last.time, 'M月D日')}每斤${last.price.toFixed(4)}元`
  if (series.length < 2) return newest
  const since = `和${date(first.time, 'M月D日')}相比`
  return `${newest}，${since}${change ? `${change > 0 ? '涨' : '跌'}了${Math.abs(change).toFixed(4)}元` : '没有变化'}`
}
