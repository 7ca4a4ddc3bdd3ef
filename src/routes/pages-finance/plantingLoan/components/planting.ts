// Statuses, steps and costs of planting loans.
import type { PlantingApplication } from '@/api/plantingLoan'
import { add, div, roundToText, mul } from '@/utils/decimal'
import { formatDate } from '@/utils/format'
import { getDueDate } from '../../applyLoan/components/loanProduct'
import { hasValue } from '@/utils/hasValue'

/** Returns an id from a page's query. If the id is missing, the query may contain the texts "null" or "undefined". */
export const normalizeId = (text?: string | null): string => (!text || ['null', 'undefined'].includes(text) ? '' : text)

export const formatPercent = (value?: string | number | null) => `${value || value === 0 ? value : '--'}%`

/** The guarantor's fee in yuan, the same for every loan. */
export const GUARANTEE_FEE = 10_000
export const isGuaranteed = (guaranteeType?: string) => guaranteeType === 'PROMISE'

// ---- steps of an application ----

/** The part of the application page that is shown for a status. */
type Panel = 'form' | 'supplement' | 'review' | 'signLoan' | 'signGuarantee' | 'payGuarantee' | 'payout'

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
export const getPanel = (state: string) => panels[state]

/** Returns the number of the step to which a status belongs, from 1. An empty status means step 1. Returns 0 for an unknown status. */
export const getStepNumber = (status: string, statusesByStep: string[][]) =>
  status ? statusesByStep.findIndex((statuses) => statuses.includes(status)) + 1 : 1

export function getStepNames(guaranteeType: string, processes: Record<string, Record<string, string> | undefined>): string[] {
  const kind = isGuaranteed(guaranteeType) ? 'GUARANTEE' : guaranteeType
  return Object.values(processes[`APPLY_${kind}_LOAN`] ?? {})
}

/** Returns the code and the page title of the step in which the user withdraws the application. */
export function getWithdrawalStep(state?: string): { stepCode: 1 | 2 | 3; title: string } {
  if (state === 'GUARANTEESIGN') return { stepCode: 2, title: '担保签约' }
  if (state === 'GUARANTEEPAY') return { stepCode: 3, title: '担保支付' }
  return { stepCode: 1, title: '借款签约' }
}

// ---- costs ----

/** Returns the interest in yuan for the whole term. `rate` is in percent per year. */
export const calculateInterest = (capital: string | number, rate: number, months: number) =>
  roundToText(div(mul(capital, rate, months), 1200), 2)
export const addInterest = (capital: string | number, interest: string) => add(capital, interest)

/** Returns the term, with the date on which the loan would be due if it were paid out today. */
export const formatTerm = (months?: number) => (months ? `${months}个月，约${formatDate(getDueDate(months))}到期` : '--')

/** Formats an amount or area when its field loses focus: two decimals, at most `max`, and empty if it isn't positive. */
export function normalizeInput(text: string, max = Infinity): string {
  const value = Number(text)
  return value > 0 ? roundToText(Math.min(value, max), 2) : ''
}

// ---- names and filters of statuses ----

export const loanStateTexts: Record<string, string | undefined> = {
  DISTRIBUTION: '放款中',
  SUCCESS: '待还款',
  CLOSEOFF: '已结清',
  OVERDUE: '已逾期',
  REFUSED: '借款失败',
  GIVEUP: '借款失败',
}
export const hasFailed = (state?: string) => ['REFUSED', 'GIVEUP'].includes(state ?? '')
export const isToBeRepaid = (state?: string) => ['SUCCESS', 'OVERDUE'].includes(state ?? '')
/** Whether the page `loanDetails` shows the application: the loan was paid out, or the application has failed. */
export const hasDetailsPage = (state?: string) => isToBeRepaid(state) || hasFailed(state) || state === 'CLOSEOFF'

export const getBadgeClass = (state: string) =>
  state === 'OVERDUE' ? 'badge--bright-red' : state === 'CLOSEOFF' ? 'badge--green' : hasFailed(state) ? '' : 'badge--gold'

/** Filters of the application list. An application matches if its `auditStatus` contains `value`. */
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
  /** Only loans that are due within this number of days. */
  dueWithinDays?: number
}

type FilterableRecord = Pick<PlantingApplication, 'auditStatus' | 'productName' | 'dueDay'>

export function matchesFilter(
  { auditStatus, productName, dueDay }: FilterableRecord,
  { state, product, dueWithinDays }: RecordFilter,
): boolean {
  if (product && productName !== product) return false
  if (dueWithinDays !== undefined) return hasValue(dueDay) && Number(dueDay) <= dueWithinDays && auditStatus.includes(state)
  return state === 'REFUSED' ? hasFailed(auditStatus) : auditStatus.includes(state)
}
