import { add, fixed, mul, sub } from '@/utils/decimal'
import type { Operand } from '@/utils/decimal'

/** Tonnes of some loads, exactly; a load that wasn't weighed counts as nothing. */
export const totalWeight = (loads: { pureWeight?: Operand }[] = []): number => add(...loads.map(({ pureWeight }) => pureWeight))

/** Yuan that their grain is worth, to the cent for each load; nothing while the price or the weight of one is open. */
export function totalValue(loads: { pureWeight?: Operand; price?: Operand }[]): number | undefined {
  if (!loads.every(({ pureWeight, price }) => Number(pureWeight) && Number(price))) return undefined
  return add(...loads.map(({ pureWeight, price }) => fixed(mul(pureWeight, 1000, price), 2)))
}

/** Yuan that are paid in advance on them: a share of their worth, less the penalties. */
export function totalAdvance(loads: { pureWeight?: Operand; price?: Operand; penalty?: Operand }[], share: number): number | undefined {
  const advance = sub(mul(totalValue(loads), share), ...loads.map(({ penalty }) => penalty))
  return advance && Math.max(0, advance)
}
