// What a booking draws on: the season's limit, what the contract still takes, and the right to the green channel. Each
// has a figure of its own, and a reason of its own why it isn't enough.
import { roundDown, div, mul, sub } from '@/utils/decimal'
import { toTwoDecimals, toDecimal } from '@/utils/quantity'
import { firstFilled } from '@/utils/toTrimmedText'
import { getAgriGreenProportion, isCompanyMode, isDopraTimesMode, settingOf, totalTon, varietyName } from './bookingRules'
import type { Booking } from './bookingRules'
import { greenTonnesLeft } from './returnContracts'

export interface Limit {
  kind: 'season' | 'contract' | 'green'
  name: string
  /** In its own unit: a tonne of farm-input right covers many of grain. */
  left: number
  unit: '吨' | '次'
  /** The grain that this lets in; no end of it where trips are counted. */
  tonnes: number
}

const inTonnes = (kind: Limit['kind'], name: string, left: string | number | null | undefined): Limit => {
  const tonnes = toDecimal(left)
  return { kind, name, left: tonnes, unit: '吨', tonnes }
}

/** Also in the normal mode: an order that isn't green. */
export const isUnderContract = ({ currentMode, seller }: Booking) =>
  currentMode === 'ordinaryContract' || (currentMode === 'normal' && !!(seller.contractNo || seller.contractTitle))

/** Enterprises have none, nor do sellers without a registered season. */
function seasonLimit(booking: Booking): Limit | undefined {
  const { currentMode, seller, skipNormalQuotaCheck } = booking
  if (skipNormalQuotaCheck || isCompanyMode(booking)) return undefined
  if (currentMode !== 'normal') {
    const left = firstFilled(seller.returnRemainingTon)
    return left === undefined ? undefined : inTonnes('season', '回粮上限', left)
  }
  return isUnderContract(booking) ? undefined : inTonnes('season', '回粮上限', seller.quota)
}

const contractLimit = (booking: Booking): Limit | undefined =>
  isUnderContract(booking) ? inTonnes('contract', '合同可回粮', firstFilled(booking.seller.available, booking.seller.quota)) : undefined

/** An autumn order's right has no end. */
function greenRight(booking: Booking): Limit | undefined {
  const { currentMode, seller, dopraLimitData: now } = booking
  const known = firstFilled(seller.greenQuota, seller.quota)
  if (currentMode === 'summerGreen') return inTonnes('green', '绿通权限', known)
  if (currentMode === 'agriGreen') {
    const right = inTonnes('green', '农资绿通权限', known)
    return { ...right, tonnes: roundDown(mul(right.left, getAgriGreenProportion(booking)), 2) }
  }
  if (currentMode !== 'dopraGreen') return undefined
  // The newest answer may have got lost on its way; the page before knew the right too.
  if (isDopraTimesMode(booking)) {
    return {
      kind: 'green',
      name: '特殊绿通权限',
      left: toDecimal(firstFilled(now?.remainingGreenTimes, known)),
      unit: '次',
      tonnes: Infinity,
    }
  }
  return inTonnes(
    'green',
    '特殊绿通权限',
    firstFilled(greenTonnesLeft(now), seller.greenQuotaUnit === '次' ? null : seller.greenQuota, seller.quota),
  )
}

/** Nothing limits a change of the driver: the tonnes are booked already. */
export const limitsOf = (booking: Booking): Limit[] =>
  booking.isUpdate ? [] : [seasonLimit, contractLimit, greenRight].flatMap((limit) => limit(booking) ?? [])

/** "可回60吨玉米", where that isn't what the right counts. */
export const coverage = (booking: Booking, { left, unit, tonnes }: Limit): string =>
  unit === '吨' && tonnes !== left ? `可回${tonnes}吨${varietyName(booking)}` : ''

/** The one that ends first. */
export const narrowestOf = (booking: Booking): Limit | undefined =>
  limitsOf(booking).reduce<Limit | undefined>((least, limit) => (least && least.tonnes <= limit.tonnes ? least : limit), undefined)

/** What all trucks together may take; Infinity where nothing limits it. */
export const availableTonnageLimit = (booking: Booking): number => Math.max(0, narrowestOf(booking)?.tonnes ?? Infinity)

/** Those that a booking is checked against: who has no limit of their own may also bring more than a contract has left. */
const checkedLimits = (booking: Booking): Limit[] =>
  limitsOf(booking).filter(({ kind }) => kind !== 'contract' || !(booking.skipNormalQuotaCheck || isCompanyMode(booking)))

/** Where the booking asks for more than there is, told while it is filled in. */
export function excessesOf(booking: Booking): string[] {
  const total = totalTon(booking)
  return checkedLimits(booking).flatMap(({ name, left, unit, tonnes }) => {
    if (unit === '次') return booking.drivers.length > left ? `${name}仅剩${left}次，请减少车辆` : []
    return total > tonnes ? `比${name}多${sub(total, Math.max(0, tonnes))}吨，请减少吨数或车辆` : []
  })
}

// ---- what stands against sending it ----

export interface Warning {
  type: 'green' | 'normal'
  remainingValue: string
  thresholdValue: string
}

/** `refusal` is the reason why it can't be sent, `warning` what has to be known first. */
export interface Verdict {
  refusal?: string
  warning?: Warning
}

const tooMuch = (quantity: string) =>
  `您的${quantity}数量不足，请核实送粮吨数后重新提交，您也可以携带有效材料，前往平台库点提升回粮上限，具体要求请咨询平台库点！`
const shortages: Record<Limit['kind'], string> = {
  season: tooMuch('可回粮'),
  contract: '该合同的可回粮数量不足，请核实送粮吨数后重新提交！',
  green: tooMuch('绿通可回粮'),
}

/** Less than this left after a booking, and the seller is warned. */
const thresholdOf = ({ returnUpperLimitConfig }: Booking, type: Warning['type']) =>
  Math.max(0, settingOf(returnUpperLimitConfig, type === 'green' ? '绿通' : '常规')) || 100

function judge(booking: Booking, { kind, left, unit, tonnes }: Limit): Verdict {
  const total = totalTon(booking)
  if (unit === '次') return booking.drivers.length > left ? { refusal: '您可享绿通的次数不足，请减少车辆后重新提交。' } : {}
  // A green right of an unknown kind is no more than a warning.
  if (total > tonnes && (kind !== 'green' || Number(booking.seller.greenLimitType) === 1)) return { refusal: shortages[kind] }
  // It only stands for the season's limit where that isn't known.
  if (kind === 'contract' && seasonLimit(booking)) return {}
  const type = kind === 'green' ? 'green' : 'normal'
  const taken = booking.currentMode === 'agriGreen' && kind === 'green' ? div(total, getAgriGreenProportion(booking)) : total
  const remaining = sub(left, taken)
  const threshold = thresholdOf(booking, type)
  if (remaining > threshold) return {}
  return {
    warning: { type, remainingValue: String(toTwoDecimals(Math.max(0, remaining))), thresholdValue: String(toTwoDecimals(threshold)) },
  }
}

export function checkQuota(booking: Booking): Verdict {
  if (booking.isUpdate) return {}
  const verdicts = checkedLimits(booking).map((limit) => judge(booking, limit))
  const refusal = verdicts.find(({ refusal }) => refusal)?.refusal
  if (refusal) return { refusal }
  if (totalTon(booking) <= 0) return { refusal: shortages[narrowestOf(booking)?.kind ?? 'season'] }
  // The green right comes last, and is the one to be warned of.
  return { warning: verdicts.reverse().find(({ warning }) => warning)?.warning }
}
