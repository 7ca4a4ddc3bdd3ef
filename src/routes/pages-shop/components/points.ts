// Formats and adds up the bonus points that farmers receive for buying farm inputs.
import type { PurchasePoints } from '@/api/farmerGoods'
import { add, div, mul, sub } from '@/utils/decimal'
import { formatAmount, formatMoment } from '@/utils/format'

interface ChangeKind {
  label: string
  sign: '+' | '-'
  badgeColor?: 'green' | 'gold'
}
/** Kinds of changes to the points, by the backend's `changeType`. */
const changeKinds: Record<string, ChangeKind> = {
  1: { label: '积分核减', sign: '-' },
  2: { label: '积分返还', sign: '+', badgeColor: 'gold' },
  3: { label: '积分新增', sign: '+', badgeColor: 'green' },
}
const unknownKind: ChangeKind = { label: '积分变更', sign: '-' }

/** Names of the benefits for which farmers can use their points, by the backend's `equityType`. */
const equityNames: Record<string, string> = { 1: '售粮溢价', 2: '粮食价格管理服务', 3: 'Corvyn费用减免' }

export const pointTabs = [{ text: '全部', value: 'all' }, ...['3', '2', '1'].map((value) => ({ text: changeKinds[value].label, value }))]

export const formatPoints = (points?: number): string =>
  `${Number(points) < 0 ? '-' : ''}${formatAmount(Math.abs(Number(points) || 0), 2, '', '0', false)}`

export function getTotals(points: PurchasePoints) {
  const total = Number(points.cerealPointTotal) || 0
  const effective = Number(points.cerealPointEffective) || 0
  return {
    total,
    effective,
    used: Number(points.cerealPointUsed) || 0,
    unused: Number(points.cerealPointUnused) || 0,
    /** Points that take effect once the farmer has signed the confirmation letter. */
    pending: Math.max(0, sub(total, effective)),
  }
}

/** Returns which share of the points is used and which is unused, in percent. */
export function getShares({ used, unused }: { used: number; unused: number }) {
  const [usedPoints, unusedPoints] = [Math.max(0, used), Math.max(0, unused)]
  const toPercent = (part: number) => mul(div(part, add(usedPoints, unusedPoints)), 100)
  return { used: toPercent(usedPoints), unused: toPercent(unusedPoints) }
}

export const toChanges = ({ changeList }: PurchasePoints) =>
  (Array.isArray(changeList) ? changeList : []).map((change) => ({
    id: change.id,
    type: String(change.changeType),
    ...(changeKinds[String(change.changeType)] ?? unknownKind),
    equity: equityNames[String(change.equityType)] ?? '总积分',
    points: change.changePoint,
    text: change.changeDesc || '积分变更',
    reference: change.changeRefDoc || (change.entryRegistrationNumber && `入场登记：${change.entryRegistrationNumber}`),
    time: change.changeTime || change.gmtCreate ? formatMoment(change.changeTime || change.gmtCreate, 'YYYY-MM-DD HH:mm') : '',
  }))
