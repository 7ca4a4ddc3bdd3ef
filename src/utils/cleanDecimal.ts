/** Chinese keyboards have a full stop (。) in the place of the decimal point. */
export const normalizeDecimalPoint = (input: string): string => input.replace(/。/g, '.')

/** Cleans an amount while the user types it: keeps digits, one decimal point and at most `digits` decimals. */
export function cleanDecimal(text: string, digits: number): string {
  const [whole, ...decimals] = normalizeDecimalPoint(text)
    .replace(/[^\d.]/g, '')
    .split('.')
  const integer = whole.replace(/^0+(?=\d)/, '')
  return decimals.length ? `${integer || '0'}.${decimals.join('').slice(0, digits)}` : integer
}

/** Like `cleanDecimal`, but allows a minus sign and any number of decimals, and keeps leading zeros. */
export const cleanNumber = (text: string): string => /^-?\d*\.?\d*/.exec(normalizeDecimalPoint(text).replace(/[^\d.-]/g, ''))![0]
