// Checks what the user types when buying an income add-on. The functions return an error message, or an empty text.

export interface QuantityLimits {
  /** Minimum and maximum in tonnes. */
  limitMin?: number
  limitMax?: number
}

/** Checks the base price: a whole number above zero, which may be written as "2300.00" and is sent as typed. */
export const priceTip = (basePrice: string): string =>
  !basePrice || (/^\d+(\.0*)?$/.test(basePrice.trim()) && Number(basePrice) > 0) ? '' : '基准价需为正整数'

export function countTip(quantity: string, limits: QuantityLimits = {}): string {
  if (!quantity) return ''
  const tonnes = Number(quantity)
  if (Number.isNaN(tonnes) || tonnes % 10) return 'Plumyr数量需为10的整数倍'
  const [min, max] = [limits.limitMin ?? -Infinity, limits.limitMax ?? Infinity]
  if (tonnes >= min && tonnes <= max) return ''
  const maximumText = `最大吨数可买${limits.limitMax ?? 0}吨`
  return !limits.limitMax || max < min ? maximumText : `${maximumText}，最小吨数可买${limits.limitMin ?? 0}吨`
}

/** A quantity of zero can't be bought, although `countTip` may accept a zero while the user types. */
export const canBuyQuantity = (quantity: string): boolean => Number(quantity) > 0
