// Calculations and input checks of the price calculators.
import type { QuoteConfig } from '@/api/optionQuote'
import { normalizeDecimalPoint } from '@/utils/cleanDecimal'
import { add, div, mul } from '@/utils/decimal'
import { getBasePriceError } from '@/components/quote/quoteLimits'

/** Removes invalid characters while an amount is typed. Keeps "30.", which may become "30.5". */
export const cleanAmount = (text: string): string => /^\d*\.?\d*/.exec(normalizeDecimalPoint(text).replace(/[^\d.]/g, ''))![0]

/** The typed amount, with a minus if the switch for negative values is on. */
export function addSign(text: string, isNegative: boolean): string {
  const digits = cleanAmount(text)
  return digits && isNegative ? `-${digits}` : digits
}

export const isNumber = (text: string): boolean => !!text && !Number.isNaN(Number(text))

/** Yuan per jin (half a kilogram), from prices in yuan per tonne. `dryWeightShare` is the part of the weight that is left after drying. */
export const calculatePricePerJin = (basis: string, futures: string, dryWeightShare: string | number = 1): number =>
  div(mul(add(basis, futures), dryWeightShare), 2000)

/** Normalizes a price when its field loses focus: "30." becomes "30". */
export const normalizePrice = (text: string): string => (Number.isNaN(Number(text)) ? text : String(Number(text)))

export const isMultipleOfTen = (quantity: string): boolean => Number(quantity) > 0 && Number(quantity) % 10 === 0

/** Error message if no trial quote is possible at this base price. `pricePrefix` is the text before 基准价. */
export function getTrialPriceError(config: QuoteConfig, basePrice: string, pricePrefix: string): string | undefined {
  return /^\d+$/.test(basePrice) ? getBasePriceError(config, basePrice, pricePrefix) : `${pricePrefix}基准价不能含有小数`
}
