// The booking that the list hands to the pages about its people and trucks.
import type { IntakeBooking } from '@/api/dopra'
import { useQuery } from '@/navigation'
import { readJson } from '@/utils/readJson'

export const useHandedBooking = (): IntakeBooking | undefined => readJson<IntakeBooking | undefined>(useQuery().booking, undefined)
