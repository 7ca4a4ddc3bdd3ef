// Where an application for a credit or a loan stands, and how every page says it.
import type { ApplicationRecord, Loan } from '@/api/finance'
import { outstandingStates, underReviewStates } from '@/utils/loans'

export interface StatusBlock {
  /** The picture; none where something else takes the place of the whole block. */
  iconUrl?: string
  tip?: string
  des?: string
  /** Edge of the picture. */
  size?: string
}

export interface Presentation {
  pageTitle: string
  statusData: StatusBlock
  stepData: { name1: string; name2: string; active: number }
  /**
   * What the page does besides: "refuse" says why it was refused, "bohui" also offers to change or withdraw it, "daiqianyue"
   * shows the contracts to sign.
   */
  type: '' | 'success' | 'refuse' | 'bohui' | 'daiqianyue'
}

const icon = (name: 'wait' | 'reject' | 'fail' | 'success') => `/pages-finance/static/finance/common/${name}.svg`

const steps = {
  credit: ['授信申请', '授信签约'],
  admission: ['准入申请', '准入审核'],
  loan: ['申请借款', '借款签约'],
}

function entry(
  kind: keyof typeof steps,
  active: number,
  statusData: StatusBlock,
  type: Presentation['type'] = '',
  pageTitle = kind === 'loan' ? '申请借款' : '产品授信申请',
): Presentation {
  const [name1, name2] = steps[kind]
  return { pageTitle, statusData, stepData: { name1, name2, active }, type }
}

const waits = (des: string, tip = '等待审核'): StatusBlock => ({ iconUrl: icon('wait'), tip, des })
const refused: StatusBlock = { iconUrl: icon('fail'), tip: '审核不通过', des: '' }
const sentBack: StatusBlock = { iconUrl: icon('reject'), tip: '驳回', des: '' }
const done = (tip: string): StatusBlock => ({ iconUrl: icon('success'), tip, des: '' })

export const StatusData = {
  shouxinDaiChusheng: entry('credit', 1, waits('请等待审核通过后进入第2步“授信签约”')),
  shouxinChushengbohui: entry('credit', 1, sentBack, 'bohui'),
  shouxinChushengbutongguo: entry('credit', 1, refused, 'refuse'),
  shouxinDaiqianyue: entry('credit', 2, waits('', '等待签约')),
  shouxinDaifushen: entry('credit', 1, waits('请等待审核')),
  shouxinDaifushen_YC: entry('admission', 1, waits('请等待审核'), '', '产品准入申请'),
  shouxinYishengxiao: entry('credit', 2, done('产品授信成功'), 'success'),
  shouxinFushenbutongguo: entry('credit', 1, refused, 'refuse'),
  jiekuanDaiChusheng: entry('loan', 1, waits('请等待审核通过后进入第2步“借款签约”')),
  waiting: entry('loan', 1, waits('请等待...')),
  jiekuanChushenbutongguo: entry('loan', 1, refused, 'refuse'),
  jiekuanDaiqianyue: entry('loan', 2, {}, 'daiqianyue'),
  jiekuanDaifushen: entry('loan', 1, waits('初审完成，等待复审')),
  jiekuanYishengxiao: entry('loan', 2, done('完成签约'), 'success'),
  jiekuanFushengbutongguo: entry('loan', 1, refused, 'refuse'),
  jiekuanYifangkuan: entry('loan', 2, done('已放款'), 'success'),
  jiekuanChushenbohui: entry('loan', 1, sentBack, 'bohui'),
}
export type StatusKey = keyof typeof StatusData

const creditStates: Record<string, StatusKey | undefined> = {
  FUNDERAUDITING: 'shouxinDaiChusheng',
  FIRSTAUDITING: 'shouxinDaiChusheng',
  FIRST_REFUSED: 'shouxinChushengbutongguo',
  TOBE_SIGNED: 'shouxinDaiqianyue',
  SECONDAUDITING: 'shouxinDaifushen',
  EFFECTIVE: 'shouxinYishengxiao',
  SECOND_REFUSED: 'shouxinFushenbutongguo',
}
/** States in which the money has been paid out. */
export const loaned = ['SUCCESS', 'PARTCLOSEOFF', 'CLOSEOFF', 'OVERDUE']

/** Under way as well, though no list has a word for it. */
const wordless = ['AUDITING', 'OA_EFFECTIVE']

const loanStates: Record<string, StatusKey | undefined> = {
  ...Object.fromEntries([...underReviewStates, ...wordless].map((state) => [state, 'waiting' as const])),
  ...Object.fromEntries(loaned.map((state) => [state, 'jiekuanYifangkuan' as const])),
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

/** A copy of the entry for an application: the page may fill in what it learns. Nothing for a state that has none. */
export function presentationOf({ busiType, applyStatus, taskNameCode, bankProductType }: Application): Presentation | undefined {
  let key = (busiType === 'LOAN' ? loanStates : creditStates)[applyStatus]
  if (key === 'shouxinDaifushen' && bankProductType === 'PSBC') key = 'shouxinDaifushen_YC'
  if (key === 'jiekuanFushengbutongguo' && String(taskNameCode) === '1') key = 'jiekuanChushenbutongguo'
  return key && JSON.parse(JSON.stringify(StatusData[key]))
}

// ---- in lists ----

const byText = (texts: Record<string, string[]>) =>
  Object.fromEntries(Object.entries(texts).flatMap(([text, states]) => states.map((state) => [state, text])))

export const auditing = ['FIRSTAUDITING', 'SECONDAUDITING', 'FUNDERAUDITING']
const applicationTexts: Record<string, Record<string, string> | undefined> = {
  CREDIT: byText({
    待审核: auditing,
    待签约: ['TOBE_SIGNED'],
    审核通过: ['EFFECTIVE'],
    已过期: ['OVERDUE'],
    已停用: ['FAILURE'],
    审核不通过: ['FIRST_REFUSED', 'SECOND_REFUSED', 'REFUSED'],
  }),
  LOAN: byText({
    待审核: [...auditing, 'WAITSUPPLEMENT'],
    待签约: ['NEEDSIGN'],
    审核通过: ['EFFECTIVE', 'FAILED'],
    审核不通过: ['REFUSED'],
    驳回: ['REJECT'],
    放弃申请: ['GIVEUP'],
    已放款: loaned,
  }),
}
export const applyStatusDesc = ({ busiType, applyStatus }: Application): string => applicationTexts[busiType]?.[applyStatus] ?? ''

/** What the list of applications can be narrowed to: states of credits and of loans. "NOTHING" matches none. */
export const applicationFilters: [text: string, credits: string[], loans: string[]][] = [
  ['全部', [], []],
  ['待审核', auditing, auditing],
  ['待签约', ['TOBE_SIGNED'], ['NEEDSIGN']],
  ['审核通过', ['EFFECTIVE'], ['EFFECTIVE', 'SUCCESS', 'FAILED', 'PARTCLOSEOFF', 'CLOSEOFF', 'OVERDUE']],
  ['审核不通过', ['FIRST_REFUSED', 'SECOND_REFUSED', 'REFUSED'], ['REFUSED']],
  ['已终止', ['OVERDUE', 'FAILURE'], ['NOTHING']],
  ['放弃申请', ['NOTHING'], ['GIVEUP']],
]

/** The states of an own loan in groups, as the platform filters lists and tells counts by them. */
export const loanGroups = {
  审核中: ['SECONDAUDITING', 'FIRSTAUDITING', 'OA_FIRSTAUDITING', 'OA_SECONDAUDITING', 'NEEDSIGN', 'SIGNED', 'REJECT'],
  放款中: ['EFFECTIVE'],
  待还款: outstandingStates,
  已结清: ['CLOSEOFF'],
  借款失败: ['REFUSED', 'GIVEUP', 'FAILED'],
}
/** A loan may stand in more of them. */
const inReview = [...underReviewStates, 'REJECT']
const loanTexts = byText({ ...loanGroups, 审核中: inReview })
export const loanStatusDesc = ({ loanStatus }: Pick<Loan, 'loanStatus'>): string => loanTexts[loanStatus] ?? ''

/** Not paid out yet. */
export const isUnderWay = ({ loanStatus }: Pick<Loan, 'loanStatus'>): boolean =>
  [...inReview, ...wordless, ...loanGroups.放款中].includes(loanStatus)
export const hasEnded = ({ loanStatus }: Pick<Loan, 'loanStatus'>): boolean =>
  [...loanGroups.已结清, ...loanGroups.借款失败].includes(loanStatus)

/** What the amount still to be repaid goes by. */
export function getTips({ loanStatus }: Pick<Loan, 'loanStatus'>): string {
  if (loanStatus === 'CLOSEOFF') return '*实际已归还本金和利息总额'
  const source = ['FIRSTAUDITING', 'SECONDAUDITING'].includes(loanStatus) ? '借款申请金额' : '资金方审批金额'
  return `*待还金额根据${source}，预计到期后还本还息的总额，仅供参考，最终待还金额以资金方提供为准。`
}
