/** What stays of an amount while it is typed: digits with at most one point and so many decimals. */
export function cleanDecimal(text: string, digits: number): string {
  const [whole, ...decimals] = text.replace(/[^\d.]/g, '').split('.')
  const start = whole.replace(/^0+(?=\d)/, '')
  return decimals.length ? `${start || '0'}.${decimals.join('').slice(0, digits)}` : start
}
