// What the right or contract behind a booking still takes, for who changes its driver.
import { getGrainControlInit, getGrainControlInitInfo } from '@/api/grainControl'
import type { Appointment, GrainControlInit, GreenLimit, ReturnContractKind } from '@/api/grainControl'
import { optionalRecord } from '@/utils/replies'
import { formatQuantity } from '@/utils/quantity'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { contractLeft, grainTypeOfKind, greenTonnesLeft } from './returnContracts'
import { grainTypeOf, modeOf } from './bookings'
import { askGreenLimit, UNLIMITED } from './contentCards'
import { depotOf, seasonLeft } from './seasons'

export interface Quota {
  /** "--" when it isn't known. */
  value: string
  unit: '吨' | '次'
  /** 1 tonnes, 2 trips. */
  greenLimitType: 1 | 2
}

const tonnesQuota = (value: unknown): Quota => ({ value: formatQuantity(value), unit: '吨', greenLimitType: 1 })

/** A special right counts tonnes or trips; where it says one and holds only the other, that counts. */
export function greenQuota(limit: GreenLimit): Quota | undefined {
  const { greenLimitType, remainingGreenTimes: trips } = limit
  const tonnes = greenTonnesLeft(limit)
  const [hasTrips, hasTonnes] = [toTrimmedText(trips), toTrimmedText(tonnes)]
  if (!hasTrips && !hasTonnes) return undefined
  const countsTrips = hasTrips && (!hasTonnes || Number(greenLimitType) === 2)
  return countsTrips ? { value: formatQuantity(trips), unit: '次', greenLimitType: 2 } : tonnesQuota(tonnes)
}

/** Each depot has a limit of its own. */
function sellerQuota({ plantingInfo }: GrainControlInit, { seasonDeliveryCode, companyId }: Appointment): Quota | undefined {
  const sellers = (plantingInfo?.farmerInfoList ?? []).filter((one) => !companyId || [companyId, ''].includes(depotOf(one)))
  const code = toTrimmedText(seasonDeliveryCode)
  const seller =
    sellers.find((one) => code && toTrimmedText(one.seasonDeliveryCode) === code) ?? (sellers.length === 1 ? sellers[0] : undefined)
  const left = seller && seasonLeft(seller)
  return left === undefined ? undefined : tonnesQuota(left)
}

const kinds = Object.entries(grainTypeOfKind) as [ReturnContractKind, string][]

/** What a booking was made under; nothing where it draws on the seller's own limit. */
export const kindOf = (booking: Appointment) => kinds.find(([, code]) => code === grainTypeOf(booking))?.[0]

/** Of the seller's own limit, or of the contract that the booking draws on. */
export function quotaLeft(init: GrainControlInit, booking: Appointment): Quota | undefined {
  const kind = kindOf(booking)
  if (!kind && modeOf(booking) === 'normal') return sellerQuota(init, booking)
  const contracts = (kind && init[kind]) ?? []
  const { contractNo, contractNumber, orderNo } = booking.grainSaleBookDo ?? {}
  const number = toTrimmedText(contractNo || contractNumber || orderNo)
  const contract = number
    ? contracts.find((one) => [one.contractNo, one.contractNumber, one.orderNo].some((own) => toTrimmedText(own) === number))
    : contracts.length === 1
      ? contracts[0]
      : undefined
  const left = contract && contractLeft(contract, kind ?? '')
  return left === undefined ? undefined : tonnesQuota(left)
}

async function ask(booking: Appointment): Promise<Quota | undefined> {
  const idCard = toTrimmedText(booking.idCard)
  if (modeOf(booking) !== 'dopraGreen') {
    const { companyId = '', companyName = '' } = booking
    const own = quotaLeft((await optionalRecord(getGrainControlInit({}))) ?? {}, booking)
    if (own || !idCard) return own
    // The contracts of those whom an intermediary looks after are told one by one.
    return quotaLeft((await optionalRecord(getGrainControlInitInfo({ idCard, companyId, companyName }))) ?? {}, booking)
  }
  const limit = await askGreenLimit(idCard, booking.companyId || '')
  return limit && greenQuota(limit)
}

/** As it is now; nothing where it can't be found out. */
export const askQuota = (booking: Appointment) => ask(booking).catch(() => undefined)

/** A driver is changed also where the quota can't be found out. */
export async function quotaOf(booking: Appointment): Promise<Quota> {
  if (modeOf(booking) === 'autumnGreen') return { ...tonnesQuota(0), value: UNLIMITED }
  const quota = await askQuota(booking)
  if (quota) return quota
  return ['normal', 'ordinaryContract'].includes(modeOf(booking)) ? tonnesQuota(booking.mount) : { ...tonnesQuota(0), value: '--' }
}
