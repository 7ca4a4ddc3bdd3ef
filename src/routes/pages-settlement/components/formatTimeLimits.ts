import { parseJson } from '@/utils/parseJson'

interface TimeLimit {
  grainCategoryName: string
  daysLimit?: number | string
  hoursLimit?: number | string
}

/**
 * How long the seller can choose a settlement method, for each grain; parts of a day in hours. Empty if the setting can't be
 * read.
 */
export function formatTimeLimits(remark?: string): string {
  const limits = parseJson<TimeLimit[]>(remark, [])
  if (!Array.isArray(limits)) return ''
  const formatPeriod = ({ daysLimit, hoursLimit }: TimeLimit) => {
    if (!Number(daysLimit)) return '当天'
    return String(daysLimit).includes('.') ? `${hoursLimit}小时` : `${daysLimit}天`
  }
  return limits.map((limit) => limit.grainCategoryName + formatPeriod(limit)).join(',')
}
