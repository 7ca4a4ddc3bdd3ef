// The farming seasons, and how far the review of a farmer's land has come in each.
import { formatDate } from '@/utils/format'
import { day } from '../core'

const SEASONS = 5

const [year, month] = day().split('-').map(Number)
/** A season begins in March. */
const current = month < 3 ? year - 1 : year

const season = (start: number) => ({
  id: String(start),
  startDate: `${start}-03-01`,
  // The last of February.
  endDate: formatDate(new Date(start + 1, 2, 0)),
})

/** The newest first. */
export const seasons = Array.from({ length: SEASONS }, (_, age) => season(current - age))
export const currentSeason = seasons[0]

export type Review = '未提交' | '已提交' | '审核中' | '审核通过' | '已驳回'

/** One season for each state, so that all of them can be seen. */
const reviews: Review[] = ['未提交', '审核通过', '审核中', '已提交', '已驳回']

export const seasonReview = (seasonId: string): Review => reviews[seasons.findIndex(({ id }) => id === seasonId)] ?? '未提交'

/** What has been handed in stays as it is until the reviewer gives it back. */
export const isEditable = (review: Review) => review === '未提交' || review === '已驳回'
