// Statuses of credit lines and loans, and how the pages show them.
import type { ApplicationRecord, Loan } from '@/api/finance'
import { outstandingStates, underReviewStates } from '@/utils/loans'

export interface StatusBlock {
  /** Missing if the page shows something else instead of the icon. */
  iconUrl?: string
  /** Headline. */
  tip?: string
  /** Explanation below the headline. */
  des?: string
  /** Width of the icon, as a CSS length. */
  size?: string
}

/** `StatusView.type` if the lender sent the application back (驳回). The page shows the reason, and buttons to edit or withdraw it. */
export const RETURNED = 'bohui'
/** `StatusView.type` if the customer has to sign contracts (待签约). The page lists the contracts. */
export const TO_BE_SIGNED = 'daiqianyue'

export interface StatusView {
  pageTitle: string
  statusData: StatusBlock
  stepData: { name1: string; name2: string; active: number }
  /** Determines what the page shows below the status, for example the reason for "refuse". */
  type: '' | 'success' | 'refuse' | typeof RETURNED | typeof TO_BE_SIGNED
}

const getIconUrl = (name: 'wait' | 'reject' | 'fail' | 'success') => `/pages-finance/static/finance/common/${name}.svg`

const steps = {
  credit: ['授信申请', '授信签约'],
  admission: ['准入申请', '准入审核'],
  loan: ['申请借款', '借款签约'],
}

function createStatusView(
  kind: keyof typeof steps,
  active: number,
  statusData: StatusBlock,
  type: StatusView['type'] = '',
  pageTitle = kind === 'loan' ? '申请借款' : '产品授信申请',
): StatusView {
  const [name1, name2] = steps[kind]
  return { pageTitle, statusData, stepData: { name1, name2, active }, type }
}

const createWaitingStatus = (des: string, tip = '等待审核'): StatusBlock => ({ iconUrl: getIconUrl('wait'), tip, des })
const refusedStatus: StatusBlock = { iconUrl: getIconUrl('fail'), tip: '审核不通过', des: '' }
const returnedStatus: StatusBlock = { iconUrl: getIconUrl('reject'), tip: '驳回', des: '' }
const createSuccessStatus = (tip: string): StatusBlock => ({ iconUrl: getIconUrl('success'), tip, des: '' })

/**
 * What the pages show for each status. The keys are pinyin: shouxin is a credit line, jiekuan a loan, dai "waiting for",
 * chushen the first review, fushen the second review, butongguo "refused", bohui "returned".
 */
export const StatusData = {
  shouxinDaiChusheng: createStatusView('credit', 1, createWaitingStatus('请等待审核通过后进入第2步“授信签约”')),
  shouxinChushengbohui: createStatusView('credit', 1, returnedStatus, RETURNED),
  shouxinChushengbutongguo: createStatusView('credit', 1, refusedStatus, 'refuse'),
  shouxinDaiqianyue: createStatusView('credit', 2, createWaitingStatus('', '等待签约')),
  shouxinDaifushen: createStatusView('credit', 1, createWaitingStatus('请等待审核')),
  shouxinDaifushen_YC: createStatusView('admission', 1, createWaitingStatus('请等待审核'), '', '产品准入申请'),
  shouxinYishengxiao: createStatusView('credit', 2, createSuccessStatus('产品授信成功'), 'success'),
  shouxinFushenbutongguo: createStatusView('credit', 1, refusedStatus, 'refuse'),
  jiekuanDaiChusheng: createStatusView('loan', 1, createWaitingStatus('请等待审核通过后进入第2步“借款签约”')),
  waiting: createStatusView('loan', 1, createWaitingStatus('请等待...')),
  jiekuanChushenbutongguo: createStatusView('loan', 1, refusedStatus, 'refuse'),
  jiekuanDaiqianyue: createStatusView('loan', 2, {}, TO_BE_SIGNED),
  jiekuanDaifushen: createStatusView('loan', 1, createWaitingStatus('初审完成，等待复审')),
  jiekuanYishengxiao: createStatusView('loan', 2, createSuccessStatus('完成签约'), 'success'),
  jiekuanFushengbutongguo: createStatusView('loan', 1, refusedStatus, 'refuse'),
  jiekuanYifangkuan: createStatusView('loan', 2, createSuccessStatus('已放款'), 'success'),
  jiekuanChushenbohui: createStatusView('loan', 1, returnedStatus, RETURNED),
}
export type StatusKey = keyof typeof StatusData

const creditStatusKeys: Record<string, StatusKey | undefined> = {
  FUNDERAUDITING: 'shouxinDaiChusheng',
  FIRSTAUDITING: 'shouxinDaiChusheng',
  FIRST_REFUSED: 'shouxinChushengbutongguo',
  TOBE_SIGNED: 'shouxinDaiqianyue',
  SECONDAUDITING: 'shouxinDaifushen',
  EFFECTIVE: 'shouxinYishengxiao',
  SECOND_REFUSED: 'shouxinFushenbutongguo',
}
export const paidOutStates = ['SUCCESS', 'PARTCLOSEOFF', 'CLOSEOFF', 'OVERDUE']

/** Statuses for which lists of loans show no text. These loans haven't been paid out. */
const statesWithoutText = ['AUDITING', 'OA_EFFECTIVE']

const loanStatusKeys: Record<string, StatusKey | undefined> = {
  ...Object.fromEntries([...underReviewStates, ...statesWithoutText].map((state) => [state, 'waiting' as const])),
  ...Object.fromEntries(paidOutStates.map((state) => [state, 'jiekuanYifangkuan' as const])),
  FUNDERAUDITING: 'jiekuanDaiChusheng',
  FIRSTAUDITING: 'jiekuanDaiChusheng',
  REFUSED: 'jiekuanFushengbutongguo',
  NEEDSIGN: 'jiekuanDaiqianyue',
  SIGNED: 'jiekuanDaiqianyue',
  SECONDAUDITING: 'jiekuanDaifushen',
  EFFECTIVE: 'jiekuanYishengxiao',
  REJECT: 'jiekuanChushenbohui',
}

type Application = Pick<ApplicationRecord, 'busiType' | 'applyStatus'> &
  Partial<Pick<ApplicationRecord, 'taskNameCode' | 'bankProductType'>>

/** Returns what the status page shows, or undefined if the status is unknown. Callers may change the returned object. */
export function getStatusView({ busiType, applyStatus, taskNameCode, bankProductType }: Application): StatusView | undefined {
  let key = (busiType === 'LOAN' ? loanStatusKeys : creditStatusKeys)[applyStatus]
  if (key === 'shouxinDaifushen' && bankProductType === 'PSBC') key = 'shouxinDaifushen_YC'
  if (key === 'jiekuanFushengbutongguo' && String(taskNameCode) === '1') key = 'jiekuanChushenbutongguo'
  return key && JSON.parse(JSON.stringify(StatusData[key]))
}

// ---- status texts and filters of lists ----

const mapStatesToText = (texts: Record<string, string[]>) =>
  Object.fromEntries(Object.entries(texts).flatMap(([text, states]) => states.map((state) => [state, text])))

export const auditingStates = ['FIRSTAUDITING', 'SECONDAUDITING', 'FUNDERAUDITING']
const applicationTexts: Record<string, Record<string, string> | undefined> = {
  CREDIT: mapStatesToText({
    待审核: auditingStates,
    待签约: ['TOBE_SIGNED'],
    审核通过: ['EFFECTIVE'],
    已过期: ['OVERDUE'],
    已停用: ['FAILURE'],
    审核不通过: ['FIRST_REFUSED', 'SECOND_REFUSED', 'REFUSED'],
  }),
  LOAN: mapStatesToText({
    待审核: [...auditingStates, 'WAITSUPPLEMENT'],
    待签约: ['NEEDSIGN'],
    审核通过: ['EFFECTIVE', 'FAILED'],
    审核不通过: ['REFUSED'],
    驳回: ['REJECT'],
    放弃申请: ['GIVEUP'],
    已放款: paidOutStates,
  }),
}
export const applyStatusDesc = ({ busiType, applyStatus }: Application): string => applicationTexts[busiType]?.[applyStatus] ?? ''

/** Filters of the application list. An empty list of statuses matches all applications, and "NOTHING" matches none. */
export const applicationFilters: [text: string, creditStatuses: string[], loanStatuses: string[]][] = [
  ['全部', [], []],
  ['待审核', auditingStates, auditingStates],
  ['待签约', ['TOBE_SIGNED'], ['NEEDSIGN']],
  ['审核通过', ['EFFECTIVE'], ['EFFECTIVE', 'SUCCESS', 'FAILED', 'PARTCLOSEOFF', 'CLOSEOFF', 'OVERDUE']],
  ['审核不通过', ['FIRST_REFUSED', 'SECOND_REFUSED', 'REFUSED'], ['REFUSED']],
  ['已终止', ['OVERDUE', 'FAILURE'], ['NOTHING']],
  ['放弃申请', ['NOTHING'], ['GIVEUP']],
]

/** Groups of loan statuses by which the platform filters and counts loans. */
export const loanStatusGroups = {
  审核中: ['SECONDAUDITING', 'FIRSTAUDITING', 'OA_FIRSTAUDITING', 'OA_SECONDAUDITING', 'NEEDSIGN', 'SIGNED', 'REJECT'],
  放款中: ['EFFECTIVE'],
  待还款: outstandingStates,
  已结清: ['CLOSEOFF'],
  借款失败: ['REFUSED', 'GIVEUP', 'FAILED'],
}
/** All statuses that are shown as 审核中 (under review). `loanStatusGroups` contains only those by which the platform can filter. */
const reviewStates = [...underReviewStates, 'REJECT']
const loanTexts = mapStatesToText({ ...loanStatusGroups, 审核中: reviewStates })
export const loanStatusDesc = ({ loanStatus }: Pick<Loan, 'loanStatus'>): string => loanTexts[loanStatus] ?? ''

export const isBeforePayout = ({ loanStatus }: Pick<Loan, 'loanStatus'>): boolean =>
  [...reviewStates, ...statesWithoutText, ...loanStatusGroups.放款中].includes(loanStatus)
export const hasEnded = ({ loanStatus }: Pick<Loan, 'loanStatus'>): boolean =>
  [...loanStatusGroups.已结清, ...loanStatusGroups.借款失败].includes(loanStatus)

/** Explains how the amount to repay is calculated. */
export function getTips({ loanStatus }: Pick<Loan, 'loanStatus'>): string {
  if (loanStatus === 'CLOSEOFF') return '*实际已归还本金和利息总额'
  const source = ['FIRSTAUDITING', 'SECONDAUDITING'].includes(loanStatus) ? '借款申请金额' : '资金方审批金额'
  return `*待还金额根据${source}，预计到期后还本还息的总额，仅供参考，最终待还金额以资金方提供为准。`
}
