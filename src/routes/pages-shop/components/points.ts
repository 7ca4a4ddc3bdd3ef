// Points from farm inputs as the farmer reads them.
import type { GrainPoints } from '@/api/farmerGoods'
import { add, div, mul, sub } from '@/utils/decimal'
import { formatAmount, formatMoment } from '@/utils/format'

interface Kind {
  label: string
  sign: '+' | '-'
  mark?: 'good' | 'waits'
}
const kinds: Record<string, Kind> = {
  1: { label: '积分核减', sign: '-' },
  2: { label: '积分返还', sign: '+', mark: 'waits' },
  3: { label: '积分新增', sign: '+', mark: 'good' },
}
const otherKind: Kind = { label: '积分变更', sign: '-' }

const equities: Record<string, string> = { 1: '售粮溢价', 2: '粮食价格管理服务', 3: 'Corvyn费用减免' }

export const pointTabs = [{ text: '全部', value: 'all' }, ...['3', '2', '1'].map((value) => ({ text: kinds[value].label, value }))]

export const pointsText = (points?: number): string =>
  `${Number(points) < 0 ? '-' : ''}${formatAmount(Math.abs(Number(points) || 0), 2, '', '0', false)}`

export function totalsOf(points: GrainPoints) {
  const total = Number(points.cerealPointTotal) || 0
  const effective = Number(points.cerealPointEffective) || 0
  return {
    total,
    effective,
    used: Number(points.cerealPointUsed) || 0,
    unused: Number(points.cerealPointUnused) || 0,
    /** Points that wait for a letter to be signed. */
    ineffective: Math.max(0, sub(total, effective)),
  }
}

/** Of the points in effect, in percent. */
export function sharesOf({ used, unused }: { used: number; unused: number }) {
  const [spent, left] = [Math.max(0, used), Math.max(0, unused)]
  const share = (part: number) => mul(div(part, add(spent, left)), 100)
  return { used: share(spent), unused: share(left) }
}

export const changesIn = ({ changeList }: GrainPoints) =>
  (Array.isArray(changeList) ? changeList : []).map((change) => ({
    id: change.id,
    type: String(change.changeType),
    ...(kinds[String(change.changeType)] ?? otherKind),
    equity: equities[String(change.equityType)] ?? '总积分',
    points: change.changePoint,
    text: change.changeDesc || '积分变更',
    reference: change.changeRefDoc || (change.entryRegistrationNumber && `入场登记：${change.entryRegistrationNumber}`),
    time: change.changeTime || change.gmtCreate ? formatMoment(change.changeTime || change.gmtCreate, 'YYYY-MM-DD HH:mm') : '',
  }))
