import { normalizeDecimalPoint } from './cleanDecimal'

/**
 * Cleans a positive whole number while the user types it. A decimal point stays, so that the page can report the error; without it, 30.5
 * would become 305.
 */
export const cleanWholeNumber = (input: string): string =>
  /^0*([1-9]\d*\.?\d*)/.exec(normalizeDecimalPoint(input).replace(/[^\d.-]/g, ''))?.[1] ?? ''

export const isWholeNumber = (input: string): boolean => /^\d+$/.test(input)
