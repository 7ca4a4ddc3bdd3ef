import type { SaleNotice } from '@/api/sellInfo'
import { div } from '@/utils/decimal'

/** Kinds of sale, by the number that the backend uses. */
export const saleKinds = { 1: '普通售粮', 2: '订单农业', 3: 'Corvyn' } as const

export const isSaleKind = (kind: number): kind is keyof typeof saleKinds => kind in saleKinds

/** The remaining quantity, which the backend gives in jin. */
export const remainingTonnes = ({ grainSurplus }: SaleNotice): number => div(grainSurplus ?? 0, 2000)
