import type { SaleNotice } from '@/api/sellInfo'
import { div } from '@/utils/decimal'

/** By the number that the backend gives them. */
export const saleKinds = { 1: '普通售粮', 2: '订单农业', 3: 'Corvyn' } as const

export const isKind = (kind: number): kind is keyof typeof saleKinds => kind in saleKinds

/** Of a quantity in jin. */
export const tonnesOf = ({ grainSurplus }: SaleNotice): number => div(grainSurplus ?? 0, 2000)
