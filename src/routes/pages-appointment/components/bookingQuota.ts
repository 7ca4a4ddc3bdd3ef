// The remaining quota of a booking's contract or permit, which the form shows when the driver is changed.
import { getGrainControlInit, getGrainControlInitInfo } from '@/api/grainControl'
import type { Appointment, SellerQuotas, GreenLimit, DeliveryContractKind } from '@/api/grainControl'
import { optionalRecord } from '@/utils/replies'
import { formatQuantity } from '@/utils/quantity'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { getRemainingQuota, grainTypeCodes, getRemainingGreenTonnes } from './deliveryContracts'
import { getGrainType, getBookingMode } from './bookings'
import { fetchGreenLimit, UNLIMITED } from './quotaCards'
import { getDepotId, getRemainingTonnes } from './seasons'

export interface Quota {
  /** "--" if unknown. */
  value: string
  unit: '吨' | '次'
  /** 1: tonnes, 2: trips. */
  greenLimitType: 1 | 2
}

const createTonnesQuota = (value: unknown): Quota => ({ value: formatQuantity(value), unit: '吨', greenLimitType: 1 })

/** Returns the remaining trips or tonnes of a special permit, as `greenLimitType` says. If one is missing, returns the other. */
export function createGreenQuota(limit: GreenLimit): Quota | undefined {
  const { greenLimitType, remainingGreenTimes: trips } = limit
  const tonnes = getRemainingGreenTonnes(limit)
  const [hasTrips, hasTonnes] = [toTrimmedText(trips), toTrimmedText(tonnes)]
  if (!hasTrips && !hasTonnes) return undefined
  const countsTrips = hasTrips && (!hasTonnes || Number(greenLimitType) === 2)
  return countsTrips ? { value: formatQuantity(trips), unit: '次', greenLimitType: 2 } : createTonnesQuota(tonnes)
}

/** Finds what the seller can still deliver to the booking's depot in the season. Each depot has its own limit. */
function findSellerQuota({ plantingInfo }: SellerQuotas, { seasonDeliveryCode, companyId }: Appointment): Quota | undefined {
  const seasons = (plantingInfo?.farmerInfoList ?? []).filter((season) => !companyId || [companyId, ''].includes(getDepotId(season)))
  const code = toTrimmedText(seasonDeliveryCode)
  const matchingSeason =
    seasons.find((season) => code && toTrimmedText(season.seasonDeliveryCode) === code) ?? (seasons.length === 1 ? seasons[0] : undefined)
  const remaining = matchingSeason && getRemainingTonnes(matchingSeason)
  return remaining === undefined ? undefined : createTonnesQuota(remaining)
}

const contractKinds = Object.entries(grainTypeCodes) as [DeliveryContractKind, string][]

/** The kind of contract that the booking uses; undefined if the grain is delivered without a contract. */
export const findContractKind = (booking: Appointment) => contractKinds.find(([, code]) => code === getGrainType(booking))?.[0]

/** Finds what can still be delivered under the booking's contract or, without a contract, within the seller's season limit. */
export function findRemainingQuota(sellerData: SellerQuotas, booking: Appointment): Quota | undefined {
  const kind = findContractKind(booking)
  if (!kind && getBookingMode(booking) === 'normal') return findSellerQuota(sellerData, booking)
  const contracts = (kind && sellerData[kind]) ?? []
  const { contractNo, contractNumber, orderNo } = booking.grainSaleBookDo ?? {}
  const number = toTrimmedText(contractNo || contractNumber || orderNo)
  const contract = number
    ? contracts.find((candidate) =>
        [candidate.contractNo, candidate.contractNumber, candidate.orderNo].some(
          (candidateNumber) => toTrimmedText(candidateNumber) === number,
        ),
      )
    : contracts.length === 1
      ? contracts[0]
      : undefined
  const remaining = contract && getRemainingQuota(contract, kind ?? '')
  return remaining === undefined ? undefined : createTonnesQuota(remaining)
}

async function fetchQuota(booking: Appointment): Promise<Quota | undefined> {
  const idCard = toTrimmedText(booking.idCard)
  if (getBookingMode(booking) !== 'dopraGreen') {
    const { companyId = '', companyName = '' } = booking
    const quota = findRemainingQuota((await optionalRecord(getGrainControlInit({}))) ?? {}, booking)
    if (quota || !idCard) return quota
    // The contracts of an intermediary's sellers can only be fetched for one seller at a time.
    return findRemainingQuota((await optionalRecord(getGrainControlInitInfo({ idCard, companyId, companyName }))) ?? {}, booking)
  }
  const limit = await fetchGreenLimit(idCard, booking.companyId || '')
  return limit && createGreenQuota(limit)
}

/** Fetches what can still be delivered under the booking's contract, permit or season limit; undefined if that fails. */
export const tryFetchQuota = (booking: Appointment) => fetchQuota(booking).catch(() => undefined)

/** Always returns a quota, because the driver can be changed even if the quota is unknown. */
export async function getQuotaForChange(booking: Appointment): Promise<Quota> {
  if (getBookingMode(booking) === 'autumnGreen') return { ...createTonnesQuota(0), value: UNLIMITED }
  const quota = await tryFetchQuota(booking)
  if (quota) return quota
  return ['normal', 'ordinaryContract'].includes(getBookingMode(booking))
    ? createTonnesQuota(booking.mount)
    : { ...createTonnesQuota(0), value: '--' }
}
