// Texts and statuses of loans and credit lines in the Corvyn portal.
import { picUrl } from '@/utils/environment'
import { FormatNumberNo, formatYuan } from '@/utils/format'
import { hasValue } from '@/utils/hasValue'
import { underReviewStates } from '@/utils/loans'

const PRODUCT_TYPE_NAME_MAP: Record<string, string | undefined> = {
  WAREHOSEE_RECEIP: 'Cobbrin',
  AGENCY_PROCUREMENT: 'Marloft',
  GRAINA_TRANSPORT: 'Pellin',
}
/** The name that a product's card shows for its type. */
export const getProductTypeName = (type = ''): string => PRODUCT_TYPE_NAME_MAP[type] ?? 'Cobbrin'
export const getPictureUrl = (name: string): string => `${picUrl}/static/finance/portal/${name}.svg`

/** Texts for the status of a warehouse receipt. */
export const PLEDGE_ENUM: Record<string, string | undefined> = {
  WAIT_APPROVE: '待审核',
  APPROVING: '审核中',
  PROCESSING: '待处置',
  NORMAL: '正常',
  PLEDGE: '质押中',
  VOIDED: '已作废',
  FROZEN: '冻结',
  WITH_PRINT: '用印中',
}

/** The statuses of credit lines under review, in the format of the platform's `creditStatusList`. */
export const creditStatusesUnderReview = 'FIRSTAUDITING, TOBE_SIGNED, SECONDAUDITING, FUNDERAUDITING'

export interface LoanBadge {
  text: string
  color?: 'green' | 'gold' | 'blue'
}

export const isUnderReview = (status: string): boolean => [...underReviewStates, 'EFFECTIVE'].includes(status)
/** Whether the lender has sent the application back, so that the customer has to correct it. */
export const isReturned = (status: string): boolean => status === 'REJECT'
export const isRefused = (status: string): boolean => ['FAILED', 'REFUSED'].includes(status)
/** Whether the loan was granted. Unknown statuses count as granted. */
export const isGranted = (status: string): boolean =>
  !isUnderReview(status) && !isReturned(status) && !isRefused(status) && status !== 'GIVEUP'

const loanBadges: Record<string, LoanBadge | undefined> = {
  OVERDUE: { text: '已逾期', color: 'gold' },
  SUCCESS: { text: '未还款', color: 'blue' },
  PARTCLOSEOFF: { text: '部分结清', color: 'blue' },
  CLOSEOFF: { text: '已结清', color: 'green' },
  GIVEUP: { text: '已放弃' },
  REJECT: { text: '驳回，待修改', color: 'blue' },
}
export function getLoanBadge(status: string): LoanBadge {
  if (isUnderReview(status)) return { text: '审批中', color: 'gold' }
  return isRefused(status) ? { text: '已拒绝' } : (loanBadges[status] ?? { text: '--' })
}

/** Formats the amount of an application. Without an amount, returns a text that says that the bank is still deciding. */
export const formatRequestedAmount = (capital?: number | null): string => (Number(capital) ? formatYuan(capital) : '银行评估中')

/** Formats yuan in 万 (10,000 yuan), rounded down to `digits` decimals. */
export function formatWan(value: number | undefined, digits: number): string {
  if (!hasValue(value)) return '--'
  const wan = Math.floor(Number(value) / 10 ** (4 - digits)) / 10 ** digits
  return wan > 0 ? FormatNumberNo(wan, digits) : digits ? '0' : '--'
}
