import { add } from '@/utils/decimal'
import type { Operand } from '@/utils/decimal'

/** Tonnes of some loads, exactly; a load that wasn't weighed counts as nothing. */
export const sumWeight = (loads: { pureWeight?: Operand }[] = []): number => add(...loads.map(({ pureWeight }) => pureWeight))
