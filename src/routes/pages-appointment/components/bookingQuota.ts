// What the right or contract behind a booking still takes, for who changes its driver.
import type { Reply } from '@/api/common/request'
import { getDopraLimitMount, getGrainControlInit, getGrainControlInitInfo } from '@/api/grainControl'
import type { Appointment, GrainControlInit, GreenLimit, ReturnContractKind } from '@/api/grainControl'
import { ReturnCode } from '@/utils/enums'
import { readJson } from '@/utils/readJson'
import { formatQuantity, grainTypeOfKind } from './returnContracts'
import { grainTypeOf, modeOf } from './bookings'
import { UNLIMITED } from './contentCards'
import { seasonLeft } from './seasons'
import { textOf } from './textOf'

export interface Quota {
  /** "--" when it isn't known. */
  value: string
  unit: '吨' | '次'
  /** 1 tonnes, 2 trips. */
  greenLimitType: 1 | 2
}

const tonnesQuota = (value: unknown): Quota => ({ value: formatQuantity(value), unit: '吨', greenLimitType: 1 })

const firstFilled = (...values: unknown[]) => values.find((value) => textOf(value))

/** A special right counts tonnes or trips; where it says one and holds only the other, that counts. */
export function greenQuota({ greenLimitType, remainingGreenTimes: trips, remainingGreenTonnage: tonnes }: GreenLimit): Quota | undefined {
  const [hasTrips, hasTonnes] = [textOf(trips), textOf(tonnes)]
  if (!hasTrips && !hasTonnes) return undefined
  const countsTrips = hasTrips && (!hasTonnes || Number(greenLimitType) === 2)
  return countsTrips ? { value: formatQuantity(trips), unit: '次', greenLimitType: 2 } : tonnesQuota(tonnes)
}

function sellerQuota({ plantingInfo }: GrainControlInit, { seasonDeliveryCode }: Appointment): Quota | undefined {
  const sellers = plantingInfo?.farmerInfoList ?? []
  const code = textOf(seasonDeliveryCode)
  const seller = sellers.find((one) => code && textOf(one.seasonDeliveryCode) === code) ?? (sellers.length === 1 ? sellers[0] : undefined)
  return seller && tonnesQuota(seasonLeft(seller) ?? 0)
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
  const number = textOf(contractNo || contractNumber || orderNo)
  const contract = number
    ? contracts.find((one) => [one.contractNo, one.contractNumber, one.orderNo].some((own) => textOf(own) === number))
    : contracts.length === 1
      ? contracts[0]
      : undefined
  // What is left of a farm-input order is a right, counted by itself.
  const right = kind === 'farmerOders' ? contract?.cerealPointUnused : undefined
  const left = firstFilled(right, contract?.undeliveredQuantity, contract?.remainingQuantity, contract?.remainingTonnage)
  return left === undefined ? undefined : tonnesQuota(left)
}

async function ask(booking: Appointment): Promise<Quota | undefined> {
  const idCard = textOf(booking.idCard)
  if (modeOf(booking) !== 'dopraGreen') {
    const left = ({ code, data }: Reply<GrainControlInit>) => (code === ReturnCode.OK && data ? quotaLeft(data, booking) : undefined)
    const { companyId = '', companyName = '' } = booking
    // The contracts of those whom an intermediary looks after are told one by one.
    return (
      left(await getGrainControlInit({})) ?? (idCard ? left(await getGrainControlInitInfo({ idCard, companyId, companyName })) : undefined)
    )
  }
  if (!idCard) return undefined
  const { code, data } = await getDopraLimitMount({ idCard, companyId: booking.companyId || '' })
  const limit = readJson<GreenLimit | null>(data?.data ?? data, null)
  return code === ReturnCode.OK && limit ? greenQuota(limit) : undefined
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
