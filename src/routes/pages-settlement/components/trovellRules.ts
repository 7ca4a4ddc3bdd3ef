import { parseJson } from '@/utils/parseJson'

/** Minimum tonnes of a price protection for a summer contract. */
export const getMinimumSummerTonnes = (grain?: string): number => (grain === '玉米' ? 200 : 100)

/** Error message if this quantity of a summer contract can't be protected. `maximum`: tonnes of the contract that have no protection yet. */
export function getQuantityError(quantity: string, maximum: number): string | undefined {
  if (!quantity) return '请输入Trovell数量'
  if (!/^\d+$/.test(quantity.trim()) || !Number(quantity)) return 'Trovell数量必须为正整数'
  if (Number(quantity) % 10) return 'Trovell数量需为10的整倍数'
  return Number(quantity) > maximum ? `Trovell数量不可以高于 ${maximum} 吨` : undefined
}

/** Minimum tonnes of a price protection for delivered loads. Undefined if `setting` (JSON text) has no entry for the grain. */
export function getMinimumDeliveredTonnes(setting: string | undefined, grain?: string): number | undefined {
  const minimums = parseJson<{ grainCategoryName?: string; subscribeNumber?: number | string }[]>(setting, [])
  const minimum = Array.isArray(minimums) ? minimums.find(({ grainCategoryName }) => grainCategoryName === grain) : undefined
  return Number(minimum?.subscribeNumber) || undefined
}
