// Numbers, amounts and dates as people read them. What each function shows for nothing and for zero differs on purpose:
// the pages rely on it.

type Figure = string | number | null | undefined
export type Moment = Date | string | number

// ---- the two functions under all the others ----

/** "," between groups of three digits before the point; the decimals stay as they are. */
export function groupDigits(text: string): string {
  return text.replace(/^-?\d+/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, ','))
}

/** A moment on the phone's clock, by a pattern of YYYY, YY, MM, M, DD, D, HH, mm and ss. */
export function formatMoment(moment: Moment, pattern: string): string {
  const date = readMoment(moment)
  if (Number.isNaN(date.getTime())) return String(moment)
  const fields: Record<string, number> = {
    Y: date.getFullYear(),
    M: date.getMonth() + 1,
    D: date.getDate(),
    H: date.getHours(),
    m: date.getMinutes(),
    s: date.getSeconds(),
  }
  return pattern.replace(/YYYY|YY|([MDHms])\1?/g, (token) => {
    const value = String(fields[token[0]])
    return token.length === 1 ? value : value.padStart(2, '0').slice(-token.length)
  })
}

/**
 * The moment that a text of the backend names: "2024-03-05 08:09:07", also with "T", "/" or without the time. Every phone
 * reads it alike: without a time zone it is on the phone's own clock. Nothing, and what is no date, give an invalid one.
 */
export function readMoment(moment: Moment | null | undefined): Date {
  if (typeof moment !== 'string') return new Date(moment ?? NaN)
  const text = moment.trim()
  const local = /^(\d{4})[-/.](\d{1,2})(?:[-/.](\d{1,2}))?(?:[T ]+(\d{1,2}):(\d{1,2})(?::(\d{1,2})(?:\.\d+)?)?)?$/
  const parts = text.match(local)
  // Only some phones know a time zone without its colon.
  if (!parts) return new Date(text.replace(/(:\d\d(?:\.\d+)?[+-]\d\d)(\d\d)$/, '$1:$2'))
  const [year, month, day = 1, hour = 0, minute = 0, second = 0] = parts.slice(1).map((part) => part && Number(part))
  return new Date(Number(year), Number(month) - 1, Number(day), Number(hour), Number(minute), Number(second))
}

// ---- amounts and weights ----

/** Half up by the digits that stand there, as `fixed` does it: 1.005 gives "1.01", though the phone counts it a little lower. */
export function roundHalfUp(amount: number, digits: number): string {
  const [figures, power = 0] = String(Math.abs(amount)).split('e')
  const size = Number(`${Math.round(Number(`${figures}e${Number(power) + digits}`))}e-${digits}`).toFixed(digits)
  return amount < 0 ? `-${size}` : size
}

/** `fixed` false drops trailing zeros. */
export function formatAmount(value: Figure, digits = 2, prefix = '', empty = '--', fixed = true): string {
  const amount = parseFloat(String(value))
  if (!Number.isFinite(amount)) return empty
  const text = roundHalfUp(Math.abs(amount), digits)
  // The sign of a loss stands before that of the money.
  return (amount < 0 ? '-' : '') + prefix + groupDigits(fixed ? text : text.replace(/\.0+$|(\.\d*[1-9])0+$/, '$1'))
}

/** A sum of money. "--" where it isn't known: a debt that nobody has told isn't a debt of nothing. */
export const formatYuan = (value: Figure, digits = 2): string => formatAmount(value, digits, '￥')

export function FormatNumberNo(value: Figure, digits = 2): string {
  const amount = Number(value)
  if (!amount) return '0.00'
  const text = roundHalfUp(amount, digits)
  return digits ? groupDigits(text) : text
}

/** Kilograms to tonnes; with `asNumber` false as text with all its decimals. */
export function unitConversion(kilograms: Figure, digits?: number, asNumber?: true): number
export function unitConversion(kilograms: Figure, digits: number, asNumber: false): string
export function unitConversion(kilograms: Figure, digits = 3, asNumber = true): number | string {
  const tonnes = roundHalfUp((parseFloat(String(kilograms)) || 0) / 1000, digits)
  return asNumber ? Number(tonnes) : tonnes
}

export const commonFunc = {
  formatMoney: (value: string | number): string => groupDigits(String(value)),
  addDefaultVal: <T, Default>(value: T, fallback: Default): T | Default => value || fallback,
}

/** As it comes, with its unit; "--" for a figure that isn't there. */
export const withUnit = (value: Figure, unit: string): string => (String(value ?? '') ? `${value}${unit}` : '--')

/** A number of which only the first and the last characters may be seen; one without more than these stays as it is. */
export function maskString(text: string | null | undefined, head: number, tail: number): string {
  const whole = text ?? ''
  const hidden = whole.length - head - tail
  return hidden > 0 ? whole.slice(0, head) + '*'.repeat(hidden) + whole.slice(head + hidden) : whole
}

// ---- dates ----

export function formatDate(date?: Date, withTime?: boolean): string
export function formatDate(date: Moment | null | undefined, withTime?: boolean): string | null
export function formatDate(date: Moment | null = new Date(), withTime = false): string | null {
  return date ? formatMoment(date, withTime ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD') : null
}

/** The first and the last day of this month. */
export function getThisMonth(): [string, string] {
  const today = new Date()
  const day = (month: number, date: number) => formatDate(new Date(today.getFullYear(), month, date))
  return [day(today.getMonth(), 1), day(today.getMonth() + 1, 0)]
}

// ---- for templates: nothing, zero and placeholders such as "--" are shown as they are ----

export function number(value: Figure): string | number {
  if (!Number(value)) return value ?? 0
  return groupDigits(
    String(value)
      .trim()
      .replace(/^(-?)0+(?=\d)/, '$1'),
  )
}

/** As `number`, with two decimals at least. */
export function amount(value: Figure): string | number {
  const text = number(value)
  if (!Number(value)) return text
  const [whole, decimals = ''] = String(text).split('.')
  return `${whole}.${decimals.padEnd(2, '0')}`
}

export const format = (value: Figure): string | number => (value ? groupDigits(String(value)) : 0)

export const cutNum = (value: Figure): string | number => (Number(value) ? groupDigits(roundHalfUp(Number(value), 2)) : 0)

export function percent(value: Figure): Figure {
  // 15 digits are what a ratio holds for sure; beyond them 0.3 would give 30.000000000000004.
  return Number(value) ? `${Number((Number(value) * 100).toPrecision(15))}%` : value
}

export function date(value: Moment | null | undefined, pattern = 'YYYY-MM-DD'): string {
  if (!value) return ''
  return typeof value === 'string' && value.length < 6 ? value : formatMoment(value, pattern)
}

/** The number of a price protection without that of its contract: its last two parts. */
export const formatterDeliveryNum = (number?: string | null): string => (number ?? '').split('-').slice(-2).join('-')
