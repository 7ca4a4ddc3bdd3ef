// Sums of money and grain without the errors of binary fractions: 0.1 + 0.2 is 0.3 here.
import Big from 'big.js'

export type Operand = string | number | null | undefined

const Decimal = Big()
// Digits after the point of a quotient, so that also a very small one has all that a number can hold.
Decimal.DP = 40

const given = (values: Operand[]) => values.filter((value) => value !== null && value !== undefined)
const decimal = (value: Operand) => new Decimal(Number(value) ? String(value).trim() : 0)

/** Operands that aren't there are skipped. */
export function add(...values: Operand[]): number {
  return given(values)
    .reduce<Big>((sum, value) => sum.plus(decimal(value)), decimal(0))
    .toNumber()
}

/** The same, but unknown where one of them is. */
export const sumIfAllKnown = (values: Operand[]): number | undefined => (given(values).length < values.length ? undefined : add(...values))

type Told = string | number

/** The first minus all that follow, of which those that aren't there are skipped; unknown where the first is. */
export function sub(first: Told | null, ...others: Operand[]): number
export function sub(first?: Operand, ...others: Operand[]): number | undefined
export function sub(first?: Operand, ...others: Operand[]): number | undefined {
  if (first === undefined || (first === null && given(others).length)) return undefined
  return given(others)
    .reduce<Big>((rest, value) => rest.minus(decimal(value)), decimal(first))
    .toNumber()
}

/** Unknown where one of its factors is: a price that nobody tells isn't 0. */
export function mul(...factors: Told[]): number
export function mul(...factors: Operand[]): number | undefined
export function mul(...factors: Operand[]): number | undefined {
  if (given(factors).length < factors.length) return undefined
  return factors.reduce<Big>((product, factor) => product.times(decimal(factor)), decimal(1)).toNumber()
}

/** The first divided by all that follow; 0 when one of them is 0 or empty, and unknown where the first is. */
export function div(): number
export function div(first: Told, ...divisors: Operand[]): number
export function div(first: Operand, ...divisors: Operand[]): number | undefined
export function div(...values: Operand[]): number | undefined {
  const [first, ...divisors] = values.length ? values : ['']
  if (!given([first]).length) return undefined
  if (given(divisors).some((divisor) => !Number(divisor))) return 0
  return given(divisors)
    .reduce<Big>((quotient, divisor) => quotient.div(decimal(divisor)), decimal(first))
    .toNumber()
}

/** With exactly so many decimals, rounded half up. */
export const fixed = (value: Operand, digits: number): string => decimal(value).toFixed(digits)

/**
 * With so many decimals at most, and never more than it was: for a limit, once, where it comes in. What is then shown, proposed,
 * compared and sent is the same number, which its field can hold. Who reckons in binary says 12.349999999999994 for 12.35.
 */
export function roundDown<Limit extends number | undefined>(limit: Limit, digits: number): Limit {
  return Number.isFinite(limit) ? (decimal(limit).round(9).round(digits, Big.roundDown).toNumber() as Limit) : limit
}
