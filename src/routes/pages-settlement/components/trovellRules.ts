import { parseJson } from '@/utils/parseJson'

/** The fewest tonnes that a protection of a summer contract may cover. */
export const leastOfSummer = (grain?: string): number => (grain === '玉米' ? 200 : 100)

/** Why so many tonnes of a summer contract can't be protected, in words for the seller; `most` is what is left of it. */
export function quantityTrouble(quantity: string, most: number): string | undefined {
  if (!quantity) return '请输入Trovell数量'
  if (!/^\d+$/.test(quantity.trim()) || !Number(quantity)) return 'Trovell数量必须为正整数'
  if (Number(quantity) % 10) return 'Trovell数量需为10的整倍数'
  return Number(quantity) > most ? `Trovell数量不可以高于 ${most} 吨` : undefined
}

/** The fewest tonnes of delivered grain that may be covered, from the setting's text; nothing when it doesn't say. */
export function leastOfCars(setting: string | undefined, grain?: string): number | undefined {
  const limits = parseJson<{ grainCategoryName?: string; subscribeNumber?: number | string }[]>(setting, [])
  const limit = Array.isArray(limits) ? limits.find(({ grainCategoryName }) => grainCategoryName === grain) : undefined
  return Number(limit?.subscribeNumber) || undefined
}
