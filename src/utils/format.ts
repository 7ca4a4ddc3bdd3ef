// Formats numbers, amounts and dates. The functions differ on purpose in what they return for missing values and for zero: the pages
// rely on it.
import type { Numeric } from './decimal'

export type Moment = Date | string | number

// ---- helpers for the other functions in this file ----

/** Adds thousands separators: "1234.5" becomes "1,234.5". */
export function groupDigits(text: string): string {
  return text.replace(/^-?\d+/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, ','))
}

/** Formats a date in the phone's time zone. The pattern can contain YYYY, YY, MM, M, DD, D, HH, mm and ss. */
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
 * Parses a date of the backend, such as "2024-03-05 08:09:07", also with "T" or "/", or without the time. A text without a time zone is
 * read in the phone's time zone. A missing value or a text that isn't a date gives an invalid Date.
 */
export function readMoment(moment: Moment | null | undefined): Date {
  if (typeof moment !== 'string') return new Date(moment ?? NaN)
  const text = moment.trim()
  const localTimePattern = /^(\d{4})[-/.](\d{1,2})(?:[-/.](\d{1,2}))?(?:[T ]+(\d{1,2}):(\d{1,2})(?::(\d{1,2})(?:\.\d+)?)?)?$/
  const parts = text.match(localTimePattern)
  // Some phones can't read a time zone without a colon, such as "+0800".
  if (!parts) return new Date(text.replace(/(:\d\d(?:\.\d+)?[+-]\d\d)(\d\d)$/, '$1:$2'))
  const [year, month, day = 1, hour = 0, minute = 0, second = 0] = parts.slice(1).map((part) => part && Number(part))
  return new Date(Number(year), Number(month) - 1, Number(day), Number(hour), Number(minute), Number(second))
}

// ---- amounts and weights ----

/** Rounds half up by the decimal digits: 1.005 gives "1.01", although its binary value is slightly lower. */
export function roundHalfUp(amount: number, digits: number): string {
  const [mantissa, exponent = 0] = String(Math.abs(amount)).split('e')
  const absolute = Number(`${Math.round(Number(`${mantissa}e${Number(exponent) + digits}`))}e-${digits}`).toFixed(digits)
  return amount < 0 ? `-${absolute}` : absolute
}

/** Formats a number, or returns `placeholder` if the value isn't one. Without `keepZeros`, zeros at the end are removed. */
export function formatAmount(value: Numeric, digits = 2, prefix = '', placeholder = '--', keepZeros = true): string {
  const amount = parseFloat(String(value))
  if (!Number.isFinite(amount)) return placeholder
  const text = roundHalfUp(Math.abs(amount), digits)
  // The minus sign comes before the currency symbol: -￥18.40.
  return (amount < 0 ? '-' : '') + prefix + groupDigits(keepZeros ? text : text.replace(/\.0+$|(\.\d*[1-9])0+$/, '$1'))
}

/** Formats an amount of money. An unknown amount is "--", not ￥0.00. */
export const formatYuan = (value: Numeric, digits = 2): string => formatAmount(value, digits, '￥')

/** Like `formatAmount`, but returns "0.00" for missing values. With 0 digits, the result has no thousands separators. */
export function FormatNumberNo(value: Numeric, digits = 2): string {
  const amount = Number(value)
  if (!amount) return '0.00'
  const text = roundHalfUp(amount, digits)
  return digits ? groupDigits(text) : text
}

/** Converts kilograms to tonnes. If `asNumber` is false, it returns a text with exactly `digits` decimals. */
export function unitConversion(kilograms: Numeric, digits?: number, asNumber?: true): number
export function unitConversion(kilograms: Numeric, digits: number, asNumber: false): string
export function unitConversion(kilograms: Numeric, digits = 3, asNumber = true): number | string {
  const tonnes = roundHalfUp((parseFloat(String(kilograms)) || 0) / 1000, digits)
  return asNumber ? Number(tonnes) : tonnes
}

export const commonFunc = {
  formatMoney: (value: string | number): string => groupDigits(String(value)),
  addDefaultVal: <T, Default>(value: T, fallback: Default): T | Default => value || fallback,
}

/** Appends the unit to an unformatted value. A missing value gives "--". */
export const withUnit = (value: Numeric, unit: string): string => (String(value ?? '') ? `${value}${unit}` : '--')

/** Replaces all characters by "*" except the first `head` and the last `tail`. Shorter texts stay as they are. */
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

/** Returns the first and the last day of the current month. */
export function getThisMonth(): [string, string] {
  const today = new Date()
  const formatDay = (month: number, date: number) => formatDate(new Date(today.getFullYear(), month, date))
  return [formatDay(today.getMonth(), 1), formatDay(today.getMonth() + 1, 0)]
}

// ---- functions that format values in templates: {{ amount(price) }}. They return placeholders such as "--" unchanged. ----

/** Formats a number: adds thousands separators and removes leading zeros. */
export function number(value: Numeric): string | number {
  if (!Number(value)) return value ?? 0
  return groupDigits(
    String(value)
      .trim()
      .replace(/^(-?)0+(?=\d)/, '$1'),
  )
}

/** Formats an amount of money: like `number`, but with at least two decimals. */
export function amount(value: Numeric): string | number {
  const text = number(value)
  if (!Number(value)) return text
  const [whole, decimals = ''] = String(text).split('.')
  return `${whole}.${decimals.padEnd(2, '0')}`
}

/** Adds thousands separators. Missing values give 0. */
export const formatThousands = (value: Numeric): string | number => (value ? groupDigits(String(value)) : 0)

/** Rounds to two decimals and adds thousands separators. Anything that isn't a number gives 0. */
export const cutNum = (value: Numeric): string | number => (Number(value) ? groupDigits(roundHalfUp(Number(value), 2)) : 0)

/** Converts a ratio such as 0.25 to "25%". */
export function percent(value: Numeric): Numeric {
  // A number is exact only to 15 digits: without rounding, 0.07 would give 7.000000000000001%.
  return Number(value) ? `${Number((Number(value) * 100).toPrecision(15))}%` : value
}

/** Formats a date. Texts that aren't dates stay as they are. */
export function date(value: Moment | null | undefined, pattern = 'YYYY-MM-DD'): string {
  if (!value) return ''
  return typeof value === 'string' && value.length < 6 ? value : formatMoment(value, pattern)
}

/** Shortens the number of a price protection to its last two parts, because the first ones repeat the contract number. */
export const formatterDeliveryNum = (number?: string | null): string => (number ?? '').split('-').slice(-2).join('-')
