// How an operation is shown, and what can be done about it next. The backend tells kinds and states by their names; the app
// sets neither.
import type { OperationKind, OperationRecord, OperationStatus } from '@/api/kestrova'
import { amount } from '@/utils/format'

type Value = string | number | undefined

const isOne = (flag: unknown) => Number(flag) === 1
const hasState = ({ statusValue }: OperationRecord, ...states: OperationStatus[]) => !!statusValue && states.includes(statusValue)
const isKind = ({ typeValue }: OperationRecord, ...kinds: OperationKind[]) => !!typeValue && kinds.includes(typeValue)

const subscribed = (record: OperationRecord) => isKind(record, '申购', '重新申购')
/** A renewal is the locked price of the old subscription and a new subscription, each a record of its own. */
const isLockHalf = (record: OperationRecord) => isKind(record, '续期') && isOne(record.isXqsj)
const isNewHalf = (record: OperationRecord) => isKind(record, '续期') && isOne(record.isXqsg)
const locked = (record: OperationRecord) => isLockHalf(record) && hasState(record, '锁价中', '已锁价', '已生效', '已失效', '已完结')
const renewed = (record: OperationRecord) =>
  isNewHalf(record) && hasState(record, '申购中', '已申购', '已生效', '已失效', '已违约', '已完结')

export function markOf({ statusValue }: OperationRecord): string {
  if (['申购中', '锁价中', '结算中'].includes(statusValue ?? '')) return 'mark--now'
  return ['已失效', '已违约'].includes(statusValue ?? '') ? 'mark--bad' : 'mark--good'
}

export function tonnesOf(record: OperationRecord): Value {
  if (subscribed(record)) return record.openPositionQuantity
  if (isKind(record, '锁价') || locked(record)) return record.lockQuantity
  if (renewed(record) && !hasState(record, '已失效', '已违约')) return record.subscribeQuantity
  if (isKind(record, '行权')) return record.powermentQuantity
  return isKind(record, '结算') ? record.settlementQuantity : undefined
}

export function timeOf(record: OperationRecord): string {
  if (subscribed(record)) return record.subscribeTime ?? ''
  if (isKind(record, '锁价')) return record.lockTime ?? ''
  if (isKind(record, '行权')) return record.powerTime ?? ''
  if (locked(record)) return record.lockTime ?? ''
  if (renewed(record)) return record.subscribeTime ?? ''
  return (isKind(record, '结算') && record.settlementTime) || '——'
}

export interface Figure {
  name: string
  unit?: string
  value: string | number
}

const figure = (name: string, value: Value, unit?: string): Figure => ({
  name,
  unit,
  // "0" says as little as nothing here.
  value: Number(value) === 0 || !value ? '-' : unit ? amount(value) : value,
})

/** The figures that matter, two in a row. */
export function columnsOf(record: OperationRecord): Figure[][] {
  if (subscribed(record) || renewed(record)) {
    return [
      [figure('申购价格', record.subscribePrice, '(元/吨)'), figure('到期日', record.dueDate)],
      [figure('约定价格', record.agreedPrice, '(元/吨)'), figure('保证金', record.margin, '(元/吨)')],
    ]
  }
  if (isKind(record, '锁价') || locked(record) || (isKind(record, '行权') && hasState(record, '锁价中', '已锁价'))) {
    return [
      [figure('约定价格', record.agreedPrice, '(元/吨)'), figure('锁价价格', record.lockPrice, '(元/吨)')],
      [figure('价差', record.spreadsPrice, '(元/吨)'), figure('价差收益', record.spreadsAll, '(元)')],
    ]
  }
  if (isKind(record, '结算') || (isKind(record, '行权') && hasState(record, '已行权', '已违约', '行权中'))) {
    return [[figure('结算价格', record.taxIncludedGoodsPriceTotal, '(元)'), figure('结算单价', record.settleAveragePrice, '(元/吨)')]]
  }
  return []
}

export type RecordButton = '重新申购' | '锁价' | '续期' | '继续操作续期' | '行权' | '签署' | '结算' | '直接结算'

export function buttonsOf(record: OperationRecord): RecordButton[] {
  const lockInForce = isKind(record, '锁价') && hasState(record, '已生效')
  const inForce = (subscribed(record) || isNewHalf(record)) && hasState(record, '已生效')
  const renewing = (isKind(record, '续期') && hasState(record, '已锁价')) || (isLockHalf(record) && hasState(record, '已生效'))
  const toSign =
    !!record.kestrovaConfirmationLetterDOList?.length &&
    (((subscribed(record) || isKind(record, '续期')) && hasState(record, '已申购')) ||
      (isKind(record, '续期', '锁价') && hasState(record, '已锁价')) ||
      (isKind(record, '行权') && hasState(record, '行权中')) ||
      (isKind(record, '结算') && hasState(record, '结算中')))
  const shown: [RecordButton, boolean][] = [
    ['重新申购', lockInForce],
    // The backend's flag may come as "0".
    ['锁价', inForce && !!Number(record.isCommunication)],
    ['续期', inForce],
    ['继续操作续期', renewing],
    ['行权', inForce],
    ['签署', toSign],
    ['结算', lockInForce],
    ['直接结算', renewing],
  ]
  return shown.filter(([, applies]) => applies).map(([name]) => name)
}

type Way = [
  route:
    '/pages-kestrova/apply/detail' | '/pages-kestrova/lock/detail' | '/pages-kestrova/renewal/detail' | '/pages-kestrova/settle/detail',
  query: Record<string, Value>,
]

/** Where a record is told in full; both halves of a renewal that is both. */
export function detailsOf(record: OperationRecord): Way[] {
  const { subscribeNo, lockNo, settlementNo } = record
  if (subscribed(record)) return [['/pages-kestrova/apply/detail', { subscribeNo }]]
  if (isKind(record, '锁价')) return [['/pages-kestrova/lock/detail', { lockNo }]]
  if (isKind(record, '续期')) {
    return [
      ...(isOne(record.isXqsj) ? [['/pages-kestrova/renewal/detail', { lockNo }] satisfies Way] : []),
      ...(isOne(record.isXqsg) ? [['/pages-kestrova/renewal/detail', { subscribeNo }] satisfies Way] : []),
    ]
  }
  if (!isKind(record, '行权', '结算')) return []
  const isSettled = isKind(record, '结算') || hasState(record, '已行权', '已违约', '行权中')
  return [['/pages-kestrova/settle/detail', isSettled ? { settlementNo } : { lockNo }]]
}

/** By which an operation is known, also on its letters. */
export const numberOf = (record: OperationRecord): Value => detailsOf(record).flatMap(([, query]) => Object.values(query))[0]

/** Day and time of an operation, for the line of time beside the records. */
export function momentOf(record: OperationRecord): string | undefined {
  if (subscribed(record)) return record.subscribeTime
  const times: Partial<Record<OperationKind, string>> = {
    锁价: record.lockTime,
    行权: record.powerTime,
    续期: record.continueTime,
    结算: record.settlementTime,
  }
  return record.typeValue && times[record.typeValue]
}
