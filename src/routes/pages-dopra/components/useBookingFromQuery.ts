// The list of bookings passes the booking in the query to the pages about its contacts and trucks.
import type { IntakeBooking } from '@/api/dopra'
import { useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'

export const useBookingFromQuery = (): IntakeBooking | undefined => parseJson<IntakeBooking | undefined>(useQuery().booking, undefined)
