import { normalizeDecimalPoint } from './cleanDecimal'

/**
 * What stays of a whole number above zero while it is typed. A point does, for the page to say what is wrong: without it
 * 30.5 would become 305.
 */
export const cleanWholeNumber = (typed: string): string =>
  /^0*([1-9]\d*\.?\d*)/.exec(normalizeDecimalPoint(typed).replace(/[^\d.-]/g, ''))?.[1] ?? ''

export const isWholeNumber = (typed: string): boolean => /^\d+$/.test(typed)
