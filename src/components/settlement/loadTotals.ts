import { add, roundToText, mul, sub } from '@/utils/decimal'
import type { Numeric } from '@/utils/decimal'

/** The total weight of the loads in tonnes. A load without a weight counts as 0. */
export const getTotalWeight = (loads: { pureWeight?: Numeric }[] = []): number => add(...loads.map(({ pureWeight }) => pureWeight))

/** Total value of the loads in yuan, each rounded to cents; undefined if a price or a weight is missing. */
export function getTotalValue(loads: { pureWeight?: Numeric; price?: Numeric }[]): number | undefined {
  if (!loads.every(({ pureWeight, price }) => Number(pureWeight) && Number(price))) return undefined
  return add(...loads.map(({ pureWeight, price }) => roundToText(mul(pureWeight, 1000, price), 2)))
}

/** The advance on the loads in yuan: a share of their value minus the penalties. */
export function getTotalAdvance(loads: { pureWeight?: Numeric; price?: Numeric; penalty?: Numeric }[], share: number): number | undefined {
  const advance = sub(mul(getTotalValue(loads), share), ...loads.map(({ penalty }) => penalty))
  return advance && Math.max(0, advance)
}
