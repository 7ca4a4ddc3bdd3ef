import type { DeliveryQuota } from '@/api/sellInfo'
import { div } from '@/utils/decimal'

/** Kinds of sale, by the number that the backend uses. */
export const saleKinds = { 1: '普通售粮', 2: '订单农业', 3: 'Corvyn' } as const

export const isSaleKind = (kind: number): kind is keyof typeof saleKinds => kind in saleKinds

/** Converts the remaining quantity, which the backend sends in jin (half a kilogram). */
export const getRemainingTonnes = ({ grainSurplus }: DeliveryQuota): number => div(grainSurplus ?? 0, 2000)
