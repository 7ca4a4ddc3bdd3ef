/** Chinese keyboards have their full stop where the point is. */
export const normalizeDecimalPoint = (typed: string): string => typed.replace(/。/g, '.')

/** What stays of an amount while it is typed: digits with at most one point and so many decimals. */
export function cleanDecimal(text: string, digits: number): string {
  const [whole, ...decimals] = normalizeDecimalPoint(text)
    .replace(/[^\d.]/g, '')
    .split('.')
  const start = whole.replace(/^0+(?=\d)/, '')
  return decimals.length ? `${start || '0'}.${decimals.join('').slice(0, digits)}` : start
}

/** What stays of any number, kept as it was typed. */
export const cleanNumber = (text: string): string => /^-?\d*\.?\d*/.exec(normalizeDecimalPoint(text).replace(/[^\d.-]/g, ''))![0]
