import type { TradingDay } from '@/api/kestrova'

/** Returns up to four periods in which price protections are traded on this day. Empty if it isn't a trading day. */
export const formatTradingHours = (day: TradingDay | null): string[] =>
  ([1, 2, 3, 4] as const)
    .filter((period) => day?.[`tradeStartTime${period}`])
    .map((period) => `${day!.tradeDate} ${day![`tradeStartTime${period}`]} 至 ${day![`tradeEndTime${period}`]}`)
