/** Chinese keyboards have their full stop where the point is. */
export const withPoints = (typed: string): string => typed.replace(/。/g, '.')

/** What stays of an amount while it is typed: digits with at most one point and so many decimals. */
export function cleanDecimal(text: string, digits: number): string {
  const [whole, ...decimals] = withPoints(text)
    .replace(/[^\d.]/g, '')
    .split('.')
  const start = whole.replace(/^0+(?=\d)/, '')
  return decimals.length ? `${start || '0'}.${decimals.join('').slice(0, digits)}` : start
}

/** What stays of any number, kept as it was typed. */
export const numberTyped = (text: string): string => /^-?\d*\.?\d*/.exec(withPoints(text).replace(/[^\d.-]/g, ''))![0]
