// What the card of an operation on a price protection shows, and its buttons. The backend sends kinds and statuses as Chinese names.
import type { OperationKind, OperationRecord, OperationStatus } from '@/api/kestrova'
import { amount } from '@/utils/format'

type Value = string | number | undefined

/**
 * Flags come as numbers or strings, so 1 and "1" both count as set. A missing flag becomes NaN and
 * counts as not set.
 */
const isFlagSet = (flag: unknown) => Number(flag) === 1
/**
 * A record without a status matches nothing, whichever statuses are asked for.
 */
const hasStatus = ({ statusValue }: OperationRecord, ...statuses: OperationStatus[]) => !!statusValue && statuses.includes(statusValue)
const isKind = ({ typeValue }: OperationRecord, ...kinds: OperationKind[]) => !!typeValue && kinds.includes(typeValue)

const isSubscribeOperation = (record: OperationRecord) => isKind(record, '申购', '重新申购')
/** A renewal has two parts: the price lock of the old subscription, and the new subscription. */
const isRenewalLock = (record: OperationRecord) => isKind(record, '续期') && isFlagSet(record.isXqsj)
/**
 * One record may have both flags set, so this doesn't rule out `isRenewalLock`.
 */
const isRenewalSubscription = (record: OperationRecord) => isKind(record, '续期') && isFlagSet(record.isXqsg)
const isShownAsLock = (record: OperationRecord) =>
  isRenewalLock(record) && hasStatus(record, '锁价中', '已锁价', '已生效', '已失效', '已完结')
/**
 * With both flags and the status 已生效, a record passes this test and `isShownAsLock` too. The order
 * of the checks in the functions below then decides which part is shown.
 */
const isShownAsSubscription = (record: OperationRecord) =>
  isRenewalSubscription(record) && hasStatus(record, '申购中', '已申购', '已生效', '已失效', '已违约', '已完结')

/**
 * Green is the fallback, so it also covers 行权中, a missing status and any status added later
 * without a case here.
 */
export function getBadgeClass({ statusValue }: OperationRecord): string {
  if (['申购中', '锁价中', '结算中'].includes(statusValue ?? '')) return 'badge--blue'
  return ['已失效', '已违约'].includes(statusValue ?? '') ? 'badge--bright-red' : 'badge--green'
}

export function getOperationTonnes(record: OperationRecord): Value {
  if (isSubscribeOperation(record)) return record.openPositionQuantity
  if (isKind(record, '锁价') || isShownAsLock(record)) return record.lockQuantity
  // A renewed subscription that lapsed or was breached matches none of the remaining kinds either,
  // so it ends up with undefined.
  if (isShownAsSubscription(record) && !hasStatus(record, '已失效', '已违约')) return record.subscribeQuantity
  if (isKind(record, '行权')) return record.powermentQuantity
  return isKind(record, '结算') ? record.settlementQuantity : undefined
}

export function operationTime(record: OperationRecord): string {
  if (isSubscribeOperation(record)) return record.subscribeTime ?? ''
  if (isKind(record, '锁价')) return record.lockTime ?? ''
  if (isKind(record, '行权')) return record.powerTime ?? ''
  if (isShownAsLock(record)) return record.lockTime ?? ''
  if (isShownAsSubscription(record)) return record.subscribeTime ?? ''
  // The dash stands for a settlement without a time and for records that no case above matched.
  // The other kinds return an empty string if their time is missing.
  return (isKind(record, '结算') && record.settlementTime) || '——'
}

export interface Figure {
  name: string
  unit?: string
  value: string | number
}

/**
 * The unit also selects the formatting: with one, 1234.5 becomes "1,234.50"; without one, the
 * value stays as it is, which suits dates. A date string converts to NaN rather than 0, so it
 * isn't mistaken for a missing figure.
 */
const createFigure = (name: string, value: Value, unit?: string): Figure => ({
  name,
  unit,
  // The backend sends 0 or "0" for missing figures.
  value: Number(value) === 0 || !value ? '-' : unit ? amount(value) : value,
})

/** Returns the main figures of the card, in rows of two. */
export function getOperationFigures(record: OperationRecord): Figure[][] {
  if (isSubscribeOperation(record) || isShownAsSubscription(record)) {
    return [
      [createFigure('申购价格', record.subscribePrice, '(元/吨)'), createFigure('到期日', record.dueDate)],
      [createFigure('约定价格', record.agreedPrice, '(元/吨)'), createFigure('保证金', record.margin, '(元/吨)')],
    ]
  }
  // An exercise changes its layout with its status: while its price is being locked or is locked,
  // it shows the figures of a lock, and later those of a settlement.
  if (isKind(record, '锁价') || isShownAsLock(record) || (isKind(record, '行权') && hasStatus(record, '锁价中', '已锁价'))) {
    return [
      [createFigure('约定价格', record.agreedPrice, '(元/吨)'), createFigure('锁价价格', record.lockPrice, '(元/吨)')],
      [createFigure('价差', record.spreadsPrice, '(元/吨)'), createFigure('价差收益', record.spreadsAll, '(元)')],
    ]
  }
  if (isKind(record, '结算') || (isKind(record, '行权') && hasStatus(record, '已行权', '已违约', '行权中'))) {
    return [
      [createFigure('结算价格', record.taxIncludedGoodsPriceTotal, '(元)'), createFigure('结算单价', record.settleAveragePrice, '(元/吨)')],
    ]
  }
  // Reached for example by a renewal with neither flag set. Callers must expect an empty list,
  // without a first row.
  return []
}

export type RecordButton = '重新申购' | '锁价' | '续期' | '继续操作续期' | '行权' | '签署' | '结算' | '直接结算'

export function getOperationButtons(record: OperationRecord): RecordButton[] {
  const isLockInForce = isKind(record, '锁价') && hasStatus(record, '已生效')
  const isSubscriptionInForce = (isSubscribeOperation(record) || isRenewalSubscription(record)) && hasStatus(record, '已生效')
  // 已锁价 is enough for any renewal, but 已生效 needs the lock flag: on a record with only the
  // subscription flag, it means that the new subscription is in force, which leads to other
  // buttons.
  const isRenewalStarted = (isKind(record, '续期') && hasStatus(record, '已锁价')) || (isRenewalLock(record) && hasStatus(record, '已生效'))
  // Signing needs at least one letter and the one status in which that kind of operation waits for
  // it. An exercise with letters can be signed at 行权中, for example, but not at 已锁价.
  const canSign =
    !!record.kestrovaConfirmationLetterDOList?.length &&
    (((isSubscribeOperation(record) || isKind(record, '续期')) && hasStatus(record, '已申购')) ||
      (isKind(record, '续期', '锁价') && hasStatus(record, '已锁价')) ||
      (isKind(record, '行权') && hasStatus(record, '行权中')) ||
      (isKind(record, '结算') && hasStatus(record, '结算中')))
  // The order here is the order on the card, since the filter below keeps it. A subscription in
  // force with `isCommunication` 1 gives 锁价, 续期, 行权; with "0", the first of these drops out.
  const buttons: [RecordButton, boolean][] = [
    ['重新申购', isLockInForce],
    // `isCommunication` may be the string "0", so convert it to a number first.
    ['锁价', isSubscriptionInForce && !!Number(record.isCommunication)],
    ['续期', isSubscriptionInForce],
    ['继续操作续期', isRenewalStarted],
    ['行权', isSubscriptionInForce],
    ['签署', canSign],
    ['结算', isLockInForce],
    ['直接结算', isRenewalStarted],
  ]
  return buttons.filter(([, isShown]) => isShown).map(([name]) => name)
}

type DetailPage = [
  route:
    '/pages-kestrova/apply/detail' | '/pages-kestrova/lock/detail' | '/pages-kestrova/renewal/detail' | '/pages-kestrova/settle/detail',
  query: Record<string, Value>,
]

/** Returns the detail pages of an operation. There are two if the record contains both parts of a renewal. */
export function getOperationDetailPages(record: OperationRecord): DetailPage[] {
  const { subscribeNo, lockNo, settlementNo } = record
  if (isSubscribeOperation(record)) return [['/pages-kestrova/apply/detail', { subscribeNo }]]
  if (isKind(record, '锁价')) return [['/pages-kestrova/lock/detail', { lockNo }]]
  if (isKind(record, '续期')) {
    // The lock comes before the subscription, so `getOperationNumber`, which takes the first
    // value, returns the lock number if both flags are set. With neither flag the list is empty.
    // `satisfies` makes each literal a checked tuple instead of a loose array.
    return [
      ...(isFlagSet(record.isXqsj) ? [['/pages-kestrova/renewal/detail', { lockNo }] satisfies DetailPage] : []),
      ...(isFlagSet(record.isXqsg) ? [['/pages-kestrova/renewal/detail', { subscribeNo }] satisfies DetailPage] : []),
    ]
  }
  // A missing or unexpected kind opens nothing. Below this line, only exercises and settlements
  // are left.
  if (!isKind(record, '行权', '结算')) return []
  // Both cases open the same page, but the number differs: an exercise at 已锁价 is looked up by its
  // lock number, and from 行权中 on by its settlement number.
  const isSettled = isKind(record, '结算') || hasStatus(record, '已行权', '已违约', '行权中')
  return [['/pages-kestrova/settle/detail', isSettled ? { settlementNo } : { lockNo }]]
}

/** Returns the number that identifies an operation. Its confirmation letters contain the same number. */
export const getOperationNumber = (record: OperationRecord): Value =>
  getOperationDetailPages(record).flatMap(([, query]) => Object.values(query))[0]

/**
 * Differs from `operationTime` in two ways: a renewal uses its own `continueTime` whatever its
 * flags, and a missing time stays undefined instead of turning into a dash or an empty string.
 */
export function getTimelineTime(record: OperationRecord): string | undefined {
  if (isSubscribeOperation(record)) return record.subscribeTime
  const times: Partial<Record<OperationKind, string>> = {
    锁价: record.lockTime,
    行权: record.powerTime,
    续期: record.continueTime,
    结算: record.settlementTime,
  }
  return record.typeValue && times[record.typeValue]
}
