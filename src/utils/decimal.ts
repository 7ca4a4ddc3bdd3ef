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

/** The first minus all that follow; nothing when nothing was given. */
export function sub(): undefined
export function sub(first: Operand, ...others: Operand[]): number
export function sub(...values: Operand[]): number | undefined {
  if (!values.length) return undefined
  const [first, ...others] = given(values)
  return others.reduce<Big>((rest, value) => rest.minus(decimal(value)), decimal(first)).toNumber()
}

/** An amount with a factor that isn't there is 0. */
export function mul(...factors: Operand[]): number {
  return factors.reduce<Big>((product, factor) => product.times(decimal(factor)), decimal(1)).toNumber()
}

/** The first divided by all that follow; 0 when one of them is 0 or empty. */
export function div(...values: Operand[]): number {
  const [first, ...divisors] = given(values)
  if (divisors.some((divisor) => !Number(divisor))) return 0
  return divisors.reduce<Big>((quotient, divisor) => quotient.div(decimal(divisor)), decimal(first)).toNumber()
}

/** With exactly so many decimals, rounded half up. */
export const fixed = (value: Operand, digits: number): string => decimal(value).toFixed(digits)
