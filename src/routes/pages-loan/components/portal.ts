// How the Corvyn portal names products, loans and what secures them.
import { picUrl } from '@/utils/environment'
import { FormatNumberNo, formatYuan } from '@/utils/format'
import { hasValue } from '@/utils/hasValue'
import { underReviewStates } from '@/utils/loans'

export const PRODUCT_TYPE_NAME_MAP: Record<string, string | undefined> = {
  WAREHOSEE_RECEIP: 'Cobbrin',
  AGENCY_PROCUREMENT: 'Marloft',
  GRAINA_TRANSPORT: 'Pellin',
}
export const portalPicture = (name: string): string => `${picUrl}/static/finance/portal/${name}.svg`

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

/** The states of a credit that is being decided, as the platform is asked for them. */
export const creditUnderReview = 'FIRSTAUDITING, TOBE_SIGNED, SECONDAUDITING, FUNDERAUDITING'

export interface LoanState {
  text: string
  mark?: 'good' | 'waits' | 'now'
}

export const isUnderReview = (status: string): boolean => [...underReviewStates, 'EFFECTIVE'].includes(status)
/** The application came back, and waits for the customer to change it. */
export const isSentBack = (status: string): boolean => status === 'REJECT'
export const isRefused = (status: string): boolean => ['FAILED', 'REFUSED'].includes(status)
/** Every state that isn't known counts as granted. */
export const isGranted = (status: string): boolean =>
  !isUnderReview(status) && !isSentBack(status) && !isRefused(status) && status !== 'GIVEUP'

const states: Record<string, LoanState | undefined> = {
  OVERDUE: { text: '已逾期', mark: 'waits' },
  SUCCESS: { text: '未还款', mark: 'now' },
  PARTCLOSEOFF: { text: '部分结清', mark: 'now' },
  CLOSEOFF: { text: '已结清', mark: 'good' },
  GIVEUP: { text: '已放弃' },
  REJECT: { text: '驳回，待修改', mark: 'now' },
}
export function loanState(status: string): LoanState {
  if (isUnderReview(status)) return { text: '审批中', mark: 'waits' }
  return isRefused(status) ? { text: '已拒绝' } : (states[status] ?? { text: '--' })
}

/** An amount that is still being decided. */
export const asked = (capital?: number | null): string => (Number(capital) ? formatYuan(capital) : '银行评估中')

/** Ten thousands of yuan, cut to so many decimals. */
export function inWan(value: number | undefined, digits: number): string {
  if (!hasValue(value)) return '--'
  const wan = Math.floor(Number(value) / 10 ** (4 - digits)) / 10 ** digits
  return wan > 0 ? FormatNumberNo(wan, digits) : digits ? '0' : '--'
}
