// The list of booked grain deliveries passes a whole booking in the query to the pages that show its contacts and trucks.
import type { IntakeBooking } from '@/api/dopra'
import { useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'

export const useBookingFromQuery = (): IntakeBooking | undefined => parseJson<IntakeBooking | undefined>(useQuery().booking, undefined)
