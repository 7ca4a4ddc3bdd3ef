// How the settlement sheet of a delivered load reads: the depot's records name times and people in many ways.
import type { AppointmentSheet } from '@/api/settlement'
import { formatMoment } from '@/utils/format'
import { toTrimmedText } from '@/utils/toTrimmedText'

export type SheetValue = string | number | null | undefined

export const shown = (value: SheetValue, unit = ''): string => (toTrimmedText(value) ? `${value}${unit && ` ${unit}`}` : '--')
export const isPositive = (value: SheetValue): boolean => Number(value) > 0

const TIME = /^(\d{4})[-/.年](\d{1,2})[-/.月](\d{1,2})日?(?:(?: +|T)(\d{1,2}):(\d{2})(?::(\d{2}))?)?/

/** The day, and below it the time. */
export function dayAndTime(value: SheetValue): string {
  const text = toTrimmedText(value)
  const parts = TIME.exec(text)
  if (parts) {
    const [year, month, day, hour, minute, second] = parts.slice(1).map((part = '0') => part.padStart(2, '0'))
    return `${year}-${month}-${day}\n${hour}:${minute}:${second}`
  }
  const count = Number(text)
  if (!text || Number.isNaN(count)) return '--'
  return formatMoment(count < 1e11 ? count * 1000 : count, 'YYYY-MM-DD\nHH:mm:ss')
}

/** One name, several in one text, or a list of them. */
export function staffNames(value: unknown): string {
  const names = [value].flat().flatMap((part) => toTrimmedText(part).split(/[、,，]/))
  return (
    names
      .map((name) => name.trim())
      .filter((name) => name && name.toLowerCase() !== 'null')
      .join('、') || '--'
  )
}

/** The depot, after its company where that is another one. */
export function depotText({ settlementInfoDTO, acquisitionInfo }: AppointmentSheet): string {
  const depot = settlementInfoDTO?.siteName || acquisitionInfo?.companyName || '--'
  const company = settlementInfoDTO?.companyName || acquisitionInfo?.companyName
  return company && company !== depot ? `${company} / ${depot}` : depot
}

export function paidText(value: SheetValue): string {
  const text = toTrimmedText(value) || '0'
  const amount = Number(text)
  if (Number.isNaN(amount)) return text
  return amount.toLocaleString('zh-CN', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
}
