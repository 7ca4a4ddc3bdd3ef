// The booking that the list hands to the pages about its people and trucks.
import type { IntakeBooking } from '@/api/dopra'
import { useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'

export const useHandedBooking = (): IntakeBooking | undefined => parseJson<IntakeBooking | undefined>(useQuery().booking, undefined)
