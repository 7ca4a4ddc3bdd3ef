// What the calculators reckon, and what they let pass.
import type { QuoteConfig } from '@/api/optionQuote'
import { normalizeDecimalPoint } from '@/utils/cleanDecimal'
import { add, div, mul } from '@/utils/decimal'
import { basePriceError } from '@/components/quote/quoteLimits'

/** What may stand in a field for an amount, kept as it was typed: "30." is on its way to 30.5. */
export const amountTyped = (text: string): string => /^\d*\.?\d*/.exec(normalizeDecimalPoint(text).replace(/[^\d.]/g, ''))![0]

/** An amount as typed, with the sign that a switch gives it. */
export function signed(text: string, negative: boolean): string {
  const size = amountTyped(text)
  return size && negative ? `-${size}` : size
}

export const isNumber = (text: string): boolean => !!text && !Number.isNaN(Number(text))

/** Yuan per jin, from prices in yuan per tonne. `share` is the grain that is left of a tonne once it is dry. */
export const pricePerJin = (basis: string, futures: string, share: string | number = 1): number =>
  div(mul(add(basis, futures), share), 2000)

/** A field for a price that was left holds the number that was typed, without a point that means nothing. */
export const settled = (text: string): string => (Number.isNaN(Number(text)) ? text : String(Number(text)))

export const isTens = (quantity: string): boolean => Number(quantity) > 0 && Number(quantity) % 10 === 0

/** Why no trial can be asked for at a base price; nothing when it can. `service` is what the price belongs to. */
export function trialTrouble(config: QuoteConfig, basePrice: string, service: string): string | undefined {
  return /^\d+$/.test(basePrice) ? basePriceError(config, basePrice, service) : `${service}基准价不能含有小数`
}
