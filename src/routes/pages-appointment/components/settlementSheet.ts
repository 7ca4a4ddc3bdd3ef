// Formats the settlement sheet of a delivered load. The depots' records contain times and names in many formats.
import type { AppointmentSheet } from '@/api/settlement'
import { formatMoment } from '@/utils/format'
import { toTrimmedText } from '@/utils/toTrimmedText'

export type SheetValue = string | number | null | undefined

export const formatValue = (value: SheetValue, unit = ''): string => (toTrimmedText(value) ? `${value}${unit && ` ${unit}`}` : '--')
export const isPositive = (value: SheetValue): boolean => Number(value) > 0

const TIME_PATTERN = /^(\d{4})[-/.年](\d{1,2})[-/.月](\d{1,2})日?(?:(?: +|T)(\d{1,2}):(\d{2})(?::(\d{2}))?)?/

/** The date, and the time on a second line. */
export function formatDayAndTime(value: SheetValue): string {
  const text = toTrimmedText(value)
  const parts = TIME_PATTERN.exec(text)
  if (parts) {
    const [year, month, day, hour, minute, second] = parts.slice(1).map((part = '0') => part.padStart(2, '0'))
    return `${year}-${month}-${day}\n${hour}:${minute}:${second}`
  }
  const timestamp = Number(text)
  if (!text || Number.isNaN(timestamp)) return '--'
  return formatMoment(timestamp < 1e11 ? timestamp * 1000 : timestamp, 'YYYY-MM-DD\nHH:mm:ss')
}

/** Accepts one name, a text with several names, or a list. */
export function formatStaffNames(value: unknown): string {
  const names = [value].flat().flatMap((part) => toTrimmedText(part).split(/[、,，]/))
  return (
    names
      .map((name) => name.trim())
      .filter((name) => name && name.toLowerCase() !== 'null')
      .join('、') || '--'
  )
}

/** The depot's name, after the name of its company if that is different. */
export function formatDepot({ settlementInfoDTO, acquisitionInfo }: AppointmentSheet): string {
  const depot = settlementInfoDTO?.siteName || acquisitionInfo?.companyName || '--'
  const company = settlementInfoDTO?.companyName || acquisitionInfo?.companyName
  return company && company !== depot ? `${company} / ${depot}` : depot
}

export function formatPaidAmount(value: SheetValue): string {
  const text = toTrimmedText(value) || '0'
  const amount = Number(text)
  if (Number.isNaN(amount)) return text
  return amount.toLocaleString('zh-CN', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
}
