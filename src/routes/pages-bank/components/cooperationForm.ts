// The fields and rules of an application for a cooperation agreement with a storage platform.
import type { CooperationAgreementDetail, CooperationAgreementForm, ServiceKey } from '@/api/grainBank'
import { recordMatches } from '@/utils/recordMatches'
import { formatDate } from '@/utils/format'
import { isWholeNumber } from '@/utils/wholeNumber'
import { numericIdIfSafe } from '@/utils/numericIdIfSafe'

export const services: { text: string; key: ServiceKey }[] = [
  { text: '代收', key: 'collection' },
  { text: '代烘干', key: 'drying' },
  { text: '代储', key: 'storge' },
  { text: '代过筛', key: 'sieve' },
]

const undryableGrains = ['黄大豆', '黑大豆', '芽豆', '芸豆', '绿豆', '红小豆', '黑小豆']
export const canBeDried = (grain = '') => !undryableGrains.includes(grain)

export type Application = Omit<CooperationAgreementForm, ServiceKey | 'isHypoth' | 'planAmount'> & { planAmount: string; isHypoth: 0 | 1 }

export const createEmptyApplication = (): Application => ({
  platformId: '',
  secondParty: '',
  grainSubId: '',
  grainSub: '',
  grainThirdId: '',
  grainThird: '',
  planAmount: '',
  applyName: '',
  applyId: '',
  partyaPhone: '',
  partyaEmail: '',
  partyaIdentity: '',
  partyaAddress: '',
  food: '',
  delegateDate: '',
  delegateStartDate: '',
  delegateEndDate: '',
  enterDate: '',
  outerDate: '',
  isHypoth: 1,
  check: [],
})

const formatPeriod = (...days: (string | undefined)[]) => days.filter(Boolean).join('至')

export function toApplication(detail: CooperationAgreementDetail): Application {
  const { delegateStartDate, delegateEndDate, enterDate, outerDate } = detail
  const texts = Object.fromEntries(
    Object.keys(createEmptyApplication()).map((field) => [field, String(detail[field as keyof CooperationAgreementDetail] ?? '')]),
  )
  return {
    ...createEmptyApplication(),
    ...texts,
    planAmount: String(detail.planAmount ?? ''),
    isHypoth: detail.isHypoth ? 1 : 0,
    delegateDate: formatPeriod(delegateStartDate, delegateEndDate),
    food: formatPeriod(enterDate, outerDate),
    check: services.filter(({ key }) => Number(detail[key])).map(({ key }) => key),
  }
}

export function setStoragePeriod(form: Application, [first, last]: string[]): void {
  Object.assign(form, { delegateStartDate: first, delegateEndDate: last, delegateDate: formatPeriod(first, last) })
  // Grain can only be delivered during the storage period.
  if (form.enterDate && (form.enterDate < first || form.outerDate > last)) setDeliveryPeriod(form, [])
}
/** Sets the period in which grain can be delivered. Despite its name, the field `food` contains this period as text. */
export function setDeliveryPeriod(form: Application, [first = '', last = '']: string[]): void {
  Object.assign(form, { enterDate: first, outerDate: last, food: formatPeriod(first, last) })
}

const isPast = (day: string) => day < formatDate()

const EMAIL_PATTERN = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/

export function getApplicationErrors(form: Application) {
  const amount = Number(form.planAmount)
  const isInRange = isWholeNumber(form.planAmount) && amount >= 1 && amount <= 9_999_999_999
  return {
    platform: !form.platformId && '请选择平台公司',
    grain: !form.grainSub && '请选择粮食品名',
    amount: !form.planAmount ? '请输入计划合作数量（吨）' : !isInRange && '请输入1至9999999999的整数',
    services: !form.check.length && '请勾选委托乙方开展工作',
    delegation: !form.delegateDate ? '请选择委托期限' : isPast(form.delegateEndDate) && '委托期限已过，请重新选择',
    delivery: !form.food ? '请选择进粮期限' : isPast(form.outerDate) && '进粮期限已过，请重新选择',
    identity: !form.partyaIdentity && '请输入统一社会信息代码（或身份证号码）',
    email: !!form.partyaEmail && !EMAIL_PATTERN.test(form.partyaEmail) && '邮箱格式不正确',
  }
}

/** The backend expects the selected services twice: as the list `check`, and as a field with the value 1 for each service. */
export const toRequest = (form: Application, id?: string): CooperationAgreementForm => ({
  ...form,
  ...(id && { id: numericIdIfSafe(id) }),
  isHypoth: form.isHypoth === 1,
  ...Object.fromEntries(form.check.map((key) => [key, 1])),
})

/** Sorts the values of each list, because the backend may return them in another order than they were sent. */
const toComparableTexts = (record: object) =>
  Object.fromEntries(Object.entries(record).map(([field, value]) => [field, String([value ?? ''].flat().sort())]))

/** Whether the backend has stored everything that was sent. */
export function isSaved(detail: CooperationAgreementDetail, request: CooperationAgreementForm): boolean {
  return recordMatches(toComparableTexts(toRequest(toApplication(detail), String(request.id ?? ''))), toComparableTexts(request))
}
