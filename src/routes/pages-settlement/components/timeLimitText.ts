import { parseJson } from '@/utils/parseJson'

interface TimeLimit {
  grainCategoryName: string
  daysLimit?: number | string
  hoursLimit?: number | string
}

/** How long the seller may choose, for each grain; a part of a day is told in hours. Nothing when it can't be read. */
export function timeLimitText(remark?: string): string {
  const limits = parseJson<TimeLimit[]>(remark, [])
  if (!Array.isArray(limits)) return ''
  const period = ({ daysLimit, hoursLimit }: TimeLimit) => {
    if (!Number(daysLimit)) return '当天'
    return String(daysLimit).includes('.') ? `${hoursLimit}小时` : `${daysLimit}天`
  }
  return limits.map((limit) => limit.grainCategoryName + period(limit)).join(',')
}
