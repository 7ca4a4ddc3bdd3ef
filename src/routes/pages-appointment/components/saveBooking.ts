import { updateGrainControlDetail } from '@/api/grainControl'
import type { AppointmentChange } from '@/api/grainControl'
import { accepted } from './replies'

/** What a page exposes that shows a booking while others lie on top of it: otherwise its next step undoes theirs. */
export interface ShowsBooking {
  takeChange: (change: AppointmentChange) => void
}

/** Sends what `changed` has made. A refusal is thrown in the backend's words, or in `failure`'s where it has none. */
export async function saveBooking(booking: AppointmentChange, failure: string): Promise<void> {
  accepted(await updateGrainControlDetail(booking), failure)
}
