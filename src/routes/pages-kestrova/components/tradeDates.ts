import type { TradeDate } from '@/api/kestrova'

/** The day's times for dealing with the product, up to four; none without a trading day. */
export const tradeTimes = (day: TradeDate | null): string[] =>
  ([1, 2, 3, 4] as const)
    .filter((time) => day?.[`tradeStartTime${time}`])
    .map((time) => `${day!.tradeDate} ${day![`tradeStartTime${time}`]} 至 ${day![`tradeEndTime${time}`]}`)
