import type { TradeDate } from '@/api/kestrova'

/** The day's four times for dealing with the product; none without a trading day. */
export const tradeTimes = (day: TradeDate | null): string[] =>
  day ? ([1, 2, 3, 4] as const).map((time) => `${day.tradeDate} ${day[`tradeStartTime${time}`]} 至 ${day[`tradeEndTime${time}`]}`) : []
