// Where a planting loan stands, and how the pages say it.
import type { PlantingApplication } from '@/api/plantingLoan'
import { add, div, fixed, mul } from '@/utils/decimal'
import { formatDate } from '@/utils/format'
import { dueDate } from '../../applyLoan/components/loanProduct'
import { hasValue } from '@/utils/hasValue'

/** Pages hand on an id that they don't have as the word for it. */
export const given = (text?: string | null): string => (!text || ['null', 'undefined'].includes(text) ? '' : text)

export const percent = (value?: string | number | null) => `${value || value === 0 ? value : '--'}%`

/** What the guarantor takes, whatever the loan. */
export const GUARANTEE_FEE = 10_000
export const isGuaranteed = (guaranteeType?: string) => guaranteeType === 'PROMISE'

// ---- an application under way ----

export type Panel = 'form' | 'supplement' | 'review' | 'signLoan' | 'signGuarantee' | 'payGuarantee' | 'payout'

const panels: Record<string, Panel | undefined> = {
  '': 'form',
  REFUSED: 'form',
  GIVEUP: 'form',
  CLOSEOFF: 'form',
  SUPPLEMENT: 'supplement',
  FIRSTSCREEN: 'review',
  FIRSTAUDITING: 'review',
  SECONDAUDITING: 'review',
  LOANSIGN: 'signLoan',
  GUARANTEESIGN: 'signGuarantee',
  GUARANTEEPAY: 'payGuarantee',
  DISTRIBUTION: 'payout',
}
export const panelOf = (state: string) => panels[state]

/** Of the group that holds a state, from 1; an application that isn't made yet is at the first step, an unknown state at none. */
export const stepOf = (state: string, groups: string[][]) => (state ? groups.findIndex((group) => group.includes(state)) + 1 : 1)

export function stepNames(guaranteeType: string, processes: Record<string, Record<string, string> | undefined>): string[] {
  const kind = isGuaranteed(guaranteeType) ? 'GUARANTEE' : guaranteeType
  return Object.values(processes[`APPLY_${kind}_LOAN`] ?? {})
}

/** How the platform calls the step at which somebody gives up, and how its page does. */
export function giveUpStep(state?: string): { type: 1 | 2 | 3; title: string } {
  if (state === 'GUARANTEESIGN') return { type: 2, title: '担保签约' }
  if (state === 'GUARANTEEPAY') return { type: 3, title: '担保支付' }
  return { type: 1, title: '借款签约' }
}

// ---- what it costs ----

/** Interest in yuan over the whole term, paid back at its end. */
export const interestOf = (capital: string | number, rate: number, months: number) => fixed(div(mul(capital, rate, months), 1200), 2)
export const withInterest = (capital: string | number, interest: string) => add(capital, interest)

/** How long it runs, and when it would fall due if it were paid out today. */
export const termText = (months?: number) => (months ? `${months}个月，约${formatDate(dueDate(months))}到期` : '--')

/** What is left of an amount or an area when its field is left. */
export function settled(text: string, most = Infinity): string {
  const value = Number(text)
  return value > 0 ? fixed(Math.min(value, most), 2) : ''
}

// ---- loans and records ----

export const loanStates: Record<string, string | undefined> = {
  DISTRIBUTION: '放款中',
  SUCCESS: '待还款',
  CLOSEOFF: '已结清',
  OVERDUE: '已逾期',
  REFUSED: '借款失败',
  GIVEUP: '借款失败',
}
export const hasFailed = (state?: string) => ['REFUSED', 'GIVEUP'].includes(state ?? '')
export const isToBeRepaid = (state?: string) => ['SUCCESS', 'OVERDUE'].includes(state ?? '')

export const markOf = (state: string) =>
  state === 'OVERDUE' ? 'mark--bad' : state === 'CLOSEOFF' ? 'mark--good' : hasFailed(state) ? '' : 'mark--waits'

/** Each with what a record's state has to contain. */
export const stateFilters = [
  { title: '全部', value: '' },
  { title: '待补录', value: 'SUPPLEMENT' },
  { title: '待审核', value: 'AUDIT' },
  { title: '待借款签约', value: 'LOANSIGN' },
  { title: '待担保签约', value: 'GUARANTEESIGN' },
  { title: '待担保支付', value: 'GUARANTEEPAY' },
  { title: '放款中', value: 'DISTRIBUTION' },
  { title: '待还款', value: 'SUCCESS' },
  { title: '已结清', value: 'CLOSEOFF' },
  { title: '已逾期', value: 'OVERDUE' },
  { title: '借款失败', value: 'REFUSED' },
]

export const SOON_DUE = '即将到期'

export interface RecordFilter {
  state: string
  product: string
  /** Only those due within so many days. */
  within?: number
}

type Filtered = Pick<PlantingApplication, 'auditStatus' | 'productName' | 'dueDay'>

export function passes({ auditStatus, productName, dueDay }: Filtered, { state, product, within }: RecordFilter): boolean {
  if (product && productName !== product) return false
  if (within !== undefined) return hasValue(dueDay) && Number(dueDay) <= within && auditStatus.includes(state)
  return state === 'REFUSED' ? hasFailed(auditStatus) : auditStatus.includes(state)
}
