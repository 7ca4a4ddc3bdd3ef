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

/** Whether the last truck carries the remaining tonnes because they are less than one truck's minimum. */
export const isLatestDriverTonnageLimited = (booking: Booking) => {
  const lastTruck = booking.drivers.at(-1)
  return !isTonnageLimited(booking) && !!lastTruck?.tonnageLimited && toDecimal(lastTruck.tonnage) < minimumTonnageValue(booking)
}
export const isDriverTonnageLimited = (booking: Booking, index: number) =>
  booking.isDriverChange || isTonnageLimited(booking) || (index === booking.drivers.length - 1 && isLatestDriverTonnageLimited(booking))

/** Explains why the user can't change a truck's tonnes. Empty if they can, and for existing bookings, which need no explanation. */
export function getLockReason(booking: Booking, index: number): string {
  const limit = findTightestLimit(booking)
  if (!limit || !isDriverTonnageLimited(booking, index)) return ''
  const otherDrivers = booking.drivers.filter((_, otherIndex) => otherIndex !== index)
  const remaining = isTonnageLimited(booking) ? limit.bookableTonnes : getTonnesLeft(booking, otherDrivers)
  if (remaining <= 0) return `${limit.name}已用完`
  return `${limit.name}只够再装${remaining}吨，不到一车的标吨${minimumTonnageValue(booking)}吨`
}

export const formatTonnageAtLeast = (value: string | number, minimum: number): string =>
  String(toTwoDecimals(Math.max(toDecimal(value), minimum)))

/** Raises every truck's tonnes to the current minimum, except for a last truck that carries the remaining tonnes. */
export function applyMinimumTonnage(booking: Booking): void {
  if (booking.isDriverChange) return
  const minimum = effectiveTonnageMinimum(booking)
  booking.drivers.forEach((driver, index) => {
    const carriesRemainder = index === booking.drivers.length - 1 && driver.tonnageLimited
    if (isTonnageLimited(booking)) driver.tonnage = String(toTwoDecimals(minimum))
    else if (!carriesRemainder) driver.tonnage = formatTonnageAtLeast(driver.enteredTonnage ?? driver.tonnage, minimum)
  })
}

/** How many tonnes can be booked in addition to these trucks. Infinity if there is no limit. */
function getTonnesLeft(booking: Booking, drivers: Driver[]): number {
  const limit = availableTonnageLimit(booking)
  return limit === Infinity ? limit : Math.max(0, sub(limit, totalTon({ drivers })))
}

/** The tonnes for an additional truck; undefined if all tonnes are booked. */
export function getNextTonnage(booking: Booking): Pick<Driver, 'tonnage' | 'tonnageLimited'> | undefined {
  const remaining = getTonnesLeft(booking, booking.drivers)
  const minimum = minimumTonnageValue(booking)
  return remaining > 0 ? { tonnage: String(toTwoDecimals(Math.min(remaining, minimum))), tonnageLimited: remaining < minimum } : undefined
}

/**
 * If the last truck has `tonnageLimited`, sets its tonnes to the remaining ones, up to one truck's minimum. If none remain, its tonnes stay,
 * and the form shows by how much the booking exceeds the limit.
 */
export function fillLastTruck(booking: Booking): void {
  const lastTruck = booking.drivers.at(-1)
  if (!lastTruck?.tonnageLimited) return
  const remaining = getTonnesLeft(booking, booking.drivers.slice(0, -1))
  if (remaining > 0) lastTruck.tonnage = String(toTwoDecimals(Math.min(remaining, minimumTonnageValue(booking))))
}

// ---- the phone numbers ----

const PHONE_PATTERN = /^1\d{10}$/
export const isPhone = (phone: string) => PHONE_PATTERN.test(phone.trim())

/** An error message for each driver's phone number; empty if it is valid. */
export const getPhoneErrors = ({ drivers }: Pick<Booking, 'drivers'>): string[] =>
  drivers.map(({ phone }, index) =>
    !phone.trim() ? `请填写第${index + 1}个司机电话` : isPhone(phone) ? '' : `第${index + 1}个司机电话格式不正确`,
  )
