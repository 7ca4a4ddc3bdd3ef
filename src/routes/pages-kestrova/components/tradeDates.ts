import type { TradeDate } from '@/api/kestrova'

/** The trading hours of a day, up to four periods; empty if it isn't a trading day. */
export const formatTradingHours = (day: TradeDate | null): string[] =>
  ([1, 2, 3, 4] as const)
    .filter((time) => day?.[`tradeStartTime${time}`])
    .map((time) => `${day!.tradeDate} ${day![`tradeStartTime${time}`]} 至 ${day![`tradeEndTime${time}`]}`)
