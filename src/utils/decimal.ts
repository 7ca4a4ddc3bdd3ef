// Exact decimal arithmetic for money and grain: 0.1 + 0.2 is 0.3, not 0.30000000000000004.
import Big from 'big.js'

/** A number or a numeric text. null and undefined are missing values. */
export type Numeric = string | number | null | undefined

const Decimal = Big()
// Decimal places of a quotient. With 40, even a very small quotient is as precise as a JavaScript number.
Decimal.DP = 40

const withoutMissing = (values: Numeric[]) => values.filter((value) => value !== null && value !== undefined)
const toBig = (value: Numeric) => new Decimal(Number(value) ? String(value).trim() : 0)

/** Missing values count as 0. */
export function add(...values: Numeric[]): number {
  return withoutMissing(values)
    .reduce<Big>((sum, value) => sum.plus(toBig(value)), toBig(0))
    .toNumber()
}

/** Like `add`, but returns undefined if a value is missing. */
export const sumIfAllKnown = (values: Numeric[]): number | undefined =>
  withoutMissing(values).length < values.length ? undefined : add(...values)

type KnownNumber = string | number

/** Subtracts all other values from the first. Missing ones count as 0. A missing first value gives undefined, but `sub(null)` gives 0. */
export function sub(first: KnownNumber | null, ...others: Numeric[]): number
export function sub(first?: Numeric, ...others: Numeric[]): number | undefined
export function sub(first?: Numeric, ...others: Numeric[]): number | undefined {
  if (first === undefined || (first === null && withoutMissing(others).length)) return undefined
  return withoutMissing(others)
    .reduce<Big>((difference, value) => difference.minus(toBig(value)), toBig(first))
    .toNumber()
}

/** Returns undefined if a factor is missing, because an unknown price isn't 0. */
export function mul(...factors: KnownNumber[]): number
export function mul(...factors: Numeric[]): number | undefined
export function mul(...factors: Numeric[]): number | undefined {
  if (withoutMissing(factors).length < factors.length) return undefined
  return factors.reduce<Big>((product, factor) => product.times(toBig(factor)), toBig(1)).toNumber()
}

/** Divides the first value by all others, except missing ones. Returns 0 if a divisor is 0 or "". A missing first value gives undefined. */
export function div(): number
export function div(first: KnownNumber, ...divisors: Numeric[]): number
export function div(first: Numeric, ...divisors: Numeric[]): number | undefined
export function div(...values: Numeric[]): number | undefined {
  const [first, ...divisors] = values.length ? values : ['']
  if (!withoutMissing([first]).length) return undefined
  if (withoutMissing(divisors).some((divisor) => !Number(divisor))) return 0
  return withoutMissing(divisors)
    .reduce<Big>((quotient, divisor) => quotient.div(toBig(divisor)), toBig(first))
    .toNumber()
}

/** Rounds half up to exactly `digits` decimals. */
export const roundToText = (value: Numeric, digits: number): string => toBig(value).toFixed(digits)

/**
 * Rounds a limit down to at most `digits` decimals. Call it once, where the limit is read, so that the page shows, checks and sends the
 * same number. Rounding to nine decimals first turns an inexact 12.349999999999994 back into 12.35.
 */
export function roundDown<Limit extends number | undefined>(limit: Limit, digits: number): Limit {
  return Number.isFinite(limit) ? (toBig(limit).round(9).round(digits, Big.roundDown).toNumber() as Limit) : limit
}
