import { getIntakeBookings } from '@/api/dopra'
import type { IntakeBooking, IntakeStatus } from '@/api/dopra'
import { getGrainCustomer } from '@/composables/grainOwner'
import { requireFound, okData } from '@/utils/replies'

/** Returns all of the user's bookings with one status. Throws if the reply has no data, as that doesn't mean "no bookings". */
export async function fetchIntakeBookings(status: IntakeStatus): Promise<IntakeBooking[]> {
  const reply = await getIntakeBookings({ ...(await getGrainCustomer()), status, pageNum: 1, pageSize: 9999 })
  return requireFound(okData(reply)).records
}
