import type { Appointment } from '@/api/grainControl'
import { getStorage, removeStorage } from '@/device/storage'
import { redirectTo } from '@/navigation'

/** The booking that the page before has handed over, once. A page that is reloaded has none, and leads to all of them. */
export function takeBooking(context: 'appointment_detail_context' | 'appointment_car_number_context'): Appointment {
  const booking = getStorage<Appointment | ''>(context)
  removeStorage(context)
  if (!booking) redirectTo('/pages-appointment/appointmentList')
  return booking || {}
}
