// The trucks of a booking: their drivers' phone numbers and how many tonnes each truck carries.
import { sub } from '@/utils/decimal'
import { toTwoDecimals, toDecimal } from '@/utils/quantity'
import { availableTonnageLimit, findTightestLimit } from './bookingLimits'
import { minimumTonnageValue, totalTon } from './bookingRules'
import type { Booking, Driver } from './bookingRules'

/** True if the remaining tonnes are less than one truck's minimum. Then a single truck takes all of them. */
export const isTonnageLimited = (booking: Booking) =>
  !booking.isDriverChange && availableTonnageLimit(booking) < minimumTonnageValue(booking)
export const effectiveTonnageMinimum = (booking: Booking) => Math.min(availableTonnageLimit(booking), minimumTonnageValue(booking))

export const isLatestDriverTonnageLimited = (booking: Booking) =>
  booking.drivers.length > 1 && !isTonnageLimited(booking) && !!booking.drivers.at(-1)?.tonnageLimited
export const isDriverTonnageLimited = (booking: Booking, index: number) =>
  booking.isDriverChange || isTonnageLimited(booking) || (index === booking.drivers.length - 1 && isLatestDriverTonnageLimited(booking))

/** Explains why the user can't change a truck's tonnes. Empty if they can, and for existing bookings, which need no explanation. */
export function getLockReason(booking: Booking, index: number): string {
  const limit = findTightestLimit(booking)
  if (!limit || !isDriverTonnageLimited(booking, index)) return ''
  if (limit.bookableTonnes <= 0) return `${limit.name}已用完`
  const remaining = isTonnageLimited(booking) ? limit.bookableTonnes : booking.drivers[index].tonnage
  return `${limit.name}只够再装${remaining}吨，不到一车的标吨${minimumTonnageValue(booking)}吨`
}

export const formatTonnageAtLeast = (value: string | number, minimum: number): string =>
  String(toTwoDecimals(Math.max(toDecimal(value), minimum)))

/** Raises every truck's tonnes to the current minimum, except for a last truck that carries the remaining tonnes. */
export function applyMinimumTonnage(booking: Booking): void {
  if (booking.isDriverChange) return
  const minimum = effectiveTonnageMinimum(booking)
  booking.drivers.forEach((driver, index) => {
    const tonnage = toDecimal(driver.tonnage)
    const carriesRemainder = index === booking.drivers.length - 1 && driver.tonnageLimited && tonnage > 0 && tonnage < minimum
    if (isTonnageLimited(booking)) driver.tonnage = String(toTwoDecimals(minimum))
    else driver.tonnage = carriesRemainder ? String(toTwoDecimals(tonnage)) : formatTonnageAtLeast(tonnage, minimum)
  })
}

/** The tonnes for an additional truck; undefined if all tonnes are booked. */
export function getNextTonnage(booking: Booking): Pick<Driver, 'tonnage' | 'tonnageLimited'> | undefined {
  const limit = availableTonnageLimit(booking)
  const remaining = limit === Infinity ? limit : sub(limit, totalTon(booking))
  const minimum = minimumTonnageValue(booking)
  return remaining > 0 ? { tonnage: String(toTwoDecimals(Math.min(remaining, minimum))), tonnageLimited: remaining < minimum } : undefined
}

/** Removes a truck. If the last truck carries less than the minimum, it takes over tonnes of the removed truck. */
export function removeTruck(booking: Booking, truck: Driver): void {
  const drivers = booking.drivers.filter(({ id }) => id !== truck.id)
  const lastTruck = drivers.at(-1)
  if (lastTruck?.tonnageLimited) Object.assign(lastTruck, getNextTonnage({ ...booking, drivers: drivers.slice(0, -1) }))
  booking.drivers = drivers
}

// ---- the phone numbers ----

const PHONE_PATTERN = /^1\d{10}$/
export const isPhone = (phone: string) => PHONE_PATTERN.test(phone.trim())

/** An error message for each driver's phone number; empty if it is valid. */
export const getPhoneErrors = ({ drivers }: Pick<Booking, 'drivers'>): string[] =>
  drivers.map(({ phone }, index) =>
    !phone.trim() ? `请填写第${index + 1}个司机电话` : isPhone(phone) ? '' : `第${index + 1}个司机电话格式不正确`,
  )
