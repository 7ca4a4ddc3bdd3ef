// What may be typed where an income add-on is bought. Each gives the words under its field, or nothing.

export interface QuantityLimits {
  /** Tonnes. */
  limitMin?: number
  limitMax?: number
}

/** A whole number above zero. "2300.00" is one too, and is sent as it was typed. */
export const priceTip = (basePrice: string): string =>
  !basePrice || (/^\d+(\.0*)?$/.test(basePrice.trim()) && Number(basePrice) > 0) ? '' : '基准价需为正整数'

export function countTip(quantity: string, limits: QuantityLimits = {}): string {
  if (!quantity) return ''
  const tonnes = Number(quantity)
  if (Number.isNaN(tonnes) || tonnes % 10) return 'Plumyr数量需为10的整数倍'
  const [min, max] = [limits.limitMin ?? -Infinity, limits.limitMax ?? Infinity]
  if (tonnes >= min && tonnes <= max) return ''
  const most = `最大吨数可买${limits.limitMax ?? 0}吨`
  return !limits.limitMax || max < min ? most : `${most}，最小吨数可买${limits.limitMin ?? 0}吨`
}

/** What can be bought at all: nothing is bought by the typing of a zero. */
export const isQuantity = (quantity: string): boolean => Number(quantity) > 0
