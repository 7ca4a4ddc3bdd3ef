// The trucks of a booking: whose phone gets the notice, and how much each of them carries.
import { sub } from '@/utils/decimal'
import { toTwoDecimals, toDecimal } from '@/utils/quantity'
import { availableTonnageLimit, narrowestOf } from './bookingLimits'
import { minimumTonnageValue, totalTon } from './bookingRules'
import type { Booking, Driver } from './bookingRules'

/** What is left isn't enough for a usual truck: one may take all of it. */
export const isTonnageLimited = (booking: Booking) => !booking.isUpdate && availableTonnageLimit(booking) < minimumTonnageValue(booking)
export const effectiveTonnageMinimum = (booking: Booking) => Math.min(availableTonnageLimit(booking), minimumTonnageValue(booking))

export const isLatestDriverTonnageLimited = (booking: Booking) =>
  booking.drivers.length > 1 && !isTonnageLimited(booking) && !!booking.drivers.at(-1)?.tonnageLimited
export const isDriverTonnageLimited = (booking: Booking, index: number) =>
  booking.isUpdate || isTonnageLimited(booking) || (index === booking.drivers.length - 1 && isLatestDriverTonnageLimited(booking))

/** Why a truck's tonnes can't be changed; empty where they can, or where nothing about them changes. */
export function reasonForLock(booking: Booking, index: number): string {
  const limit = narrowestOf(booking)
  if (!limit || !isDriverTonnageLimited(booking, index)) return ''
  if (limit.tonnes <= 0) return `${limit.name}已用完`
  const left = isTonnageLimited(booking) ? limit.tonnes : booking.drivers[index].tonnage
  return `${limit.name}只够再装${left}吨，不到一车的标吨${minimumTonnageValue(booking)}吨`
}

export const formatTonnageAtLeast = (value: string | number, minimum: number): string =>
  String(toTwoDecimals(Math.max(toDecimal(value), minimum)))

/** The minimum as it is known now, for every truck that the user may still load. */
export function applyMinimumTonnage(booking: Booking): void {
  if (booking.isUpdate) return
  const minimum = effectiveTonnageMinimum(booking)
  booking.drivers.forEach((driver, index) => {
    const tonnage = toDecimal(driver.tonnage)
    const takesRest = index === booking.drivers.length - 1 && driver.tonnageLimited && tonnage > 0 && tonnage < minimum
    if (isTonnageLimited(booking)) driver.tonnage = String(toTwoDecimals(minimum))
    else driver.tonnage = takesRest ? String(toTwoDecimals(tonnage)) : formatTonnageAtLeast(tonnage, minimum)
  })
}

/** The tonnes of a further truck; nothing when all is booked. */
export function nextTonnage(booking: Booking): Pick<Driver, 'tonnage' | 'tonnageLimited'> | undefined {
  const limit = availableTonnageLimit(booking)
  const left = limit === Infinity ? limit : sub(limit, totalTon(booking))
  const minimum = minimumTonnageValue(booking)
  return left > 0 ? { tonnage: String(toTwoDecimals(Math.min(left, minimum))), tonnageLimited: left < minimum } : undefined
}

/** Without one of the trucks there may be enough for another full one. */
export function removeTruck(booking: Booking, truck: Driver): void {
  const drivers = booking.drivers.filter(({ id }) => id !== truck.id)
  const last = drivers.at(-1)
  if (last?.tonnageLimited) Object.assign(last, nextTonnage({ ...booking, drivers: drivers.slice(0, -1) }))
  booking.drivers = drivers
}

// ---- the phones ----

const PHONE = /^1\d{10}$/
export const isPhone = (phone: string) => PHONE.test(phone.trim())

/** What is wrong with each driver's phone; empty where nothing is. */
export const phoneErrors = ({ drivers }: Pick<Booking, 'drivers'>): string[] =>
  drivers.map(({ phone }, index) =>
    !phone.trim() ? `请填写第${index + 1}个司机电话` : isPhone(phone) ? '' : `第${index + 1}个司机电话格式不正确`,
  )
