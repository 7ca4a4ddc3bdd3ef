import { sub } from './decimal'
import { hasValue } from './hasValue'

type Amount = string | number | null | undefined

const isNumber = (amount: Amount): amount is string | number => hasValue(amount) && Number.isFinite(Number(amount))

/** Whether two amounts are equal up to 0.01, because the backend may store only two decimals. The texts may differ: "40.50" is 40.5. */
export const sameAmount = (first: Amount, second: Amount): boolean =>
  isNumber(first) && isNumber(second) && Math.abs(sub(first, second)) < 0.01
