// Quantities of grain, which the backend sends as numbers or as texts such as "1,234.50".
import { roundToText } from './decimal'
import { toTrimmedText } from './toTrimmedText'

const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i

/** Reads a quantity; anything that isn't a number counts as 0. */
export function toDecimal(value: unknown): number {
  const text = toTrimmedText(value).replaceAll(',', '')
  const quantity = DECIMAL.test(text) ? Number(text) : 0
  return Number.isFinite(quantity) ? quantity : 0
}

/** Formats a quantity without its unit and without rounding, so that `toDecimal` can read it again. */
export const formatQuantity = (value: unknown): string => String(toDecimal(value))

/** Rounds half up. A hundredth of a tonne is the smallest quantity that can be booked. */
export const toTwoDecimals = (quantity: number): number => Number(roundToText(quantity, 2))
