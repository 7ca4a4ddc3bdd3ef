import { getIntakeBookings } from '@/api/dopra'
import type { IntakeBooking, IntakeStatus } from '@/api/dopra'
import { asCustomer } from '@/composables/grainOwner'
import { found, sureData } from '@/utils/answers'

/** All of one's bookings in one state. No answer isn't one without bookings: nothing is concluded from it. */
export async function intakeBookings(status: IntakeStatus): Promise<IntakeBooking[]> {
  const reply = await getIntakeBookings({ ...(await asCustomer()), status, pageNum: 1, pageSize: 9999 })
  return found(sureData(reply)).records
}
