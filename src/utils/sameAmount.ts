import { sub } from './decimal'
import { hasValue } from './hasValue'

type Amount = string | number | null | undefined

const isNumber = (amount: Amount): amount is string | number => hasValue(amount) && Number.isFinite(Number(amount))

/** Whether two records tell the same amount: the backend may say 40.50 for 40.5, and keep two decimals of 40.505. */
export const sameAmount = (one: Amount, other: Amount): boolean => isNumber(one) && isNumber(other) && Math.abs(sub(one, other)) < 0.01
