import { getIntakeBookings } from '@/api/dopra'
import type { IntakeBooking, IntakeStatus } from '@/api/dopra'
import { getGrainCustomer } from '@/composables/grainOwner'
import { requireFound, okData } from '@/utils/replies'

/** All of one's bookings in one state. No answer isn't one without bookings: nothing is concluded from it. */
export async function intakeBookings(status: IntakeStatus): Promise<IntakeBooking[]> {
  const reply = await getIntakeBookings({ ...(await getGrainCustomer()), status, pageNum: 1, pageSize: 9999 })
  return requireFound(okData(reply)).records
}
