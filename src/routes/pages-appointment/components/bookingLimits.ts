// The limits of a booking: the season's limit, the tonnes that the contract still takes, and the green channel permit.
// Each limit has its own remaining amount, and its own message if the booking exceeds it.
import { roundDown, div, mul, sub } from '@/utils/decimal'
import { toTwoDecimals, toDecimal } from '@/utils/quantity'
import { firstFilled } from '@/utils/toTrimmedText'
import { getAgriGreenProportion, isCompanyMode, isDopraTimesMode, findSettingNumber, totalTon, varietyName } from './bookingRules'
import type { Booking } from './bookingRules'
import { getRemainingGreenTonnes } from './deliveryContracts'

export interface Limit {
  kind: 'season' | 'contract' | 'green'
  name: string
  /** Remaining amount in `unit`. May differ from `bookableTonnes`: a tonne of a farm-input permit covers many tonnes of grain. */
  remaining: number
  unit: '吨' | '次'
  /** Tonnes of grain that can still be booked under this limit; Infinity if it counts trips. */
  bookableTonnes: number
}

const createTonnesLimit = (kind: Limit['kind'], name: string, remaining: string | number | null | undefined): Limit => {
  const bookableTonnes = toDecimal(remaining)
  return { kind, name, remaining: bookableTonnes, unit: '吨', bookableTonnes }
}

/** Whether the grain is delivered under a contract. For signed orders without green channel, the mode is `normal`. */
export const isUnderContract = ({ currentMode, seller }: Booking) =>
  currentMode === 'ordinaryContract' || (currentMode === 'normal' && !!(seller.contractNo || seller.contractTitle))

/** The tonnes that the seller may deliver in a season. Undefined for enterprises and for sellers without a registered season. */
function getSeasonLimit(booking: Booking): Limit | undefined {
  const { currentMode, seller, skipNormalQuotaCheck } = booking
  if (skipNormalQuotaCheck || isCompanyMode(booking)) return undefined
  if (currentMode !== 'normal') {
    const remaining = firstFilled(seller.returnRemainingTon)
    return remaining === undefined ? undefined : createTonnesLimit('season', '回粮上限', remaining)
  }
  return isUnderContract(booking) ? undefined : createTonnesLimit('season', '回粮上限', seller.quota)
}

const getContractLimit = (booking: Booking): Limit | undefined =>
  isUnderContract(booking)
    ? createTonnesLimit('contract', '合同可回粮', firstFilled(booking.seller.available, booking.seller.quota))
    : undefined

/** The remaining amount of the green channel permit. Undefined for autumn orders, whose permits are unlimited. */
function getGreenLimit(booking: Booking): Limit | undefined {
  const { currentMode, seller, dopraLimitData: latestLimit } = booking
  const quotaFromPreviousPage = firstFilled(seller.greenQuota, seller.quota)
  if (currentMode === 'summerGreen') return createTonnesLimit('green', '绿通权限', quotaFromPreviousPage)
  if (currentMode === 'agriGreen') {
    const permit = createTonnesLimit('green', '农资绿通权限', quotaFromPreviousPage)
    return { ...permit, bookableTonnes: roundDown(mul(permit.remaining, getAgriGreenProportion(booking)), 2) }
  }
  if (currentMode !== 'dopraGreen') return undefined
  // If the latest limit couldn't be loaded, use the quota from the previous page.
  if (isDopraTimesMode(booking)) {
    return {
      kind: 'green',
      name: '特殊绿通权限',
      remaining: toDecimal(firstFilled(latestLimit?.remainingGreenTimes, quotaFromPreviousPage)),
      unit: '次',
      bookableTonnes: Infinity,
    }
  }
  return createTonnesLimit(
    'green',
    '特殊绿通权限',
    firstFilled(getRemainingGreenTonnes(latestLimit), seller.greenQuotaUnit === '次' ? null : seller.greenQuota, seller.quota),
  )
}

/** All limits that apply to the booking. If only the driver changes, none apply, because the tonnes are already booked. */
export const getLimits = (booking: Booking): Limit[] =>
  booking.isDriverChange ? [] : [getSeasonLimit, getContractLimit, getGreenLimit].flatMap((getLimit) => getLimit(booking) ?? [])

/** The grain that the rest of a farm-input permit covers, for example "可回60吨玉米"; empty for other limits. */
export const getCoverageText = (booking: Booking, { remaining, unit, bookableTonnes }: Limit): string =>
  unit === '吨' && bookableTonnes !== remaining ? `可回${bookableTonnes}吨${varietyName(booking)}` : ''

/** The limit that allows the fewest tonnes of grain. */
export const findTightestLimit = (booking: Booking): Limit | undefined =>
  getLimits(booking).reduce<Limit | undefined>(
    (tightest, limit) => (tightest && tightest.bookableTonnes <= limit.bookableTonnes ? tightest : limit),
    undefined,
  )

/** Tonnes that all trucks together may carry; Infinity if there is no limit. */
export const availableTonnageLimit = (booking: Booking): number => Math.max(0, findTightestLimit(booking)?.bookableTonnes ?? Infinity)

/** Leaves out the contract's limit for sellers without a season limit: they may deliver more than the contract's tonnes. */
const getCheckedLimits = (booking: Booking): Limit[] =>
  getLimits(booking).filter(({ kind }) => kind !== 'contract' || !(booking.skipNormalQuotaCheck || isCompanyMode(booking)))

/** Messages about exceeded limits. The form shows them while the user fills it in. */
export function getExcessMessages(booking: Booking): string[] {
  const total = totalTon(booking)
  return getCheckedLimits(booking).flatMap(({ name, remaining, unit, bookableTonnes }) => {
    if (unit === '次') return booking.drivers.length > remaining ? `${name}仅剩${remaining}次，请减少车辆` : []
    return total > bookableTonnes ? `比${name}多${sub(total, Math.max(0, bookableTonnes))}吨，请减少吨数或车辆` : []
  })
}

// ---- checks before the booking is sent ----

export interface Warning {
  type: 'green' | 'normal'
  remainingValue: string
  thresholdValue: string
}

/** `refusal` says why the booking can't be sent. `warning` must be shown to the user before it is sent. */
export interface QuotaCheck {
  refusal?: string
  warning?: Warning
}

const createShortageText = (quantityName: string) =>
  `您的${quantityName}数量不足，请核实送粮吨数后重新提交，您也可以携带有效材料，前往平台库点提升回粮上限，具体要求请咨询平台库点！`
const shortageTexts: Record<Limit['kind'], string> = {
  season: createShortageText('可回粮'),
  contract: '该合同的可回粮数量不足，请核实送粮吨数后重新提交！',
  green: createShortageText('绿通可回粮'),
}

/** The app warns the user if no more than this amount remains after the booking. */
const getWarningThreshold = ({ returnUpperLimitConfig }: Booking, warningType: Warning['type']) =>
  Math.max(0, findSettingNumber(returnUpperLimitConfig, warningType === 'green' ? '绿通' : '常规')) || 100

function checkLimit(booking: Booking, { kind, remaining, unit, bookableTonnes }: Limit): QuotaCheck {
  const total = totalTon(booking)
  if (unit === '次') return booking.drivers.length > remaining ? { refusal: '您可享绿通的次数不足，请减少车辆后重新提交。' } : {}
  // If the kind of a green permit is unknown, exceeding it causes only a warning.
  if (total > bookableTonnes && (kind !== 'green' || Number(booking.seller.greenLimitType) === 1)) return { refusal: shortageTexts[kind] }
  // A low contract limit causes a warning only if there is no season limit.
  if (kind === 'contract' && getSeasonLimit(booking)) return {}
  const warningType = kind === 'green' ? 'green' : 'normal'
  const usedQuota = booking.currentMode === 'agriGreen' && kind === 'green' ? div(total, getAgriGreenProportion(booking)) : total
  const remainingAfter = sub(remaining, usedQuota)
  const threshold = getWarningThreshold(booking, warningType)
  if (remainingAfter > threshold) return {}
  return {
    warning: {
      type: warningType,
      remainingValue: String(toTwoDecimals(Math.max(0, remainingAfter))),
      thresholdValue: String(toTwoDecimals(threshold)),
    },
  }
}

export function checkQuota(booking: Booking): QuotaCheck {
  if (booking.isDriverChange) return {}
  const checks = getCheckedLimits(booking).map((limit) => checkLimit(booking, limit))
  const refusal = checks.find(({ refusal }) => refusal)?.refusal
  if (refusal) return { refusal }
  if (totalTon(booking) <= 0) return { refusal: shortageTexts[findTightestLimit(booking)?.kind ?? 'season'] }
  // Check the green channel permit's warning first. It is the last in the list.
  return { warning: checks.reverse().find(({ warning }) => warning)?.warning }
}
