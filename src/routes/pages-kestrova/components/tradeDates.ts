import type { TradeDate } from '@/api/kestrova'

/** The day's times for dealing with the product; empty where there are none. */
export function tradeDateTime(day: TradeDate | null): string {
  if (!day) return ''
  const times = ([1, 2, 3, 4] as const).map((time) => `${day.tradeDate} ${day[`tradeStartTime${time}`]} 至 ${day[`tradeEndTime${time}`]}`)
  return times.join('、 ')
}
