// Farming seasons, and the review state of a farmer's land records in each.
import { formatDate } from '@/utils/format'
import { getDateFromToday } from '../core'

const SEASON_COUNT = 5

const [year, month] = getDateFromToday().split('-').map(Number)
/** A season starts in March. */
const currentYear = month < 3 ? year - 1 : year

const createSeason = (start: number) => ({
  id: String(start),
  startDate: `${start}-03-01`,
  // The last day of February, also in leap years.
  endDate: formatDate(new Date(start + 1, 2, 0)),
})

/** The latest farming seasons, newest first. */
export const seasons = Array.from({ length: SEASON_COUNT }, (_, yearsAgo) => createSeason(currentYear - yearsAgo))
export const currentSeason = seasons[0]

export type Review = '未提交' | '已提交' | '审核中' | '审核通过' | '已驳回'

/** The review state of each season's records, newest season first. All differ, so that the app shows every state. */
const reviews: Review[] = ['未提交', '审核通过', '审核中', '已提交', '已驳回']

export const getSeasonReview = (seasonId: string): Review => reviews[seasons.findIndex(({ id }) => id === seasonId)] ?? '未提交'

/** Submitted records can't be changed unless the reviewer rejects them. */
export const isEditable = (review: Review) => review === '未提交' || review === '已驳回'
