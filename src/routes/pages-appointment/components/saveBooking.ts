import { updateGrainControlDetail } from '@/api/grainControl'
import type { Appointment, AppointmentChange } from '@/api/grainControl'
import { pastBookings, strictly } from './replies'
import { textOf } from './textOf'

/** What a page exposes that shows a booking while others lie on top of it: otherwise its next step undoes theirs. */
export interface ShowsBooking {
  takeChange: (change: AppointmentChange) => void
}

type Field = 'status' | 'mobile' | 'cardNo' | 'sendDate'

const CLOSED = '5'

/** A later state has come after the one that was wanted; but whoever has closed it hasn't set out. */
const isTaken = (now: Appointment, change: AppointmentChange, field: Field) =>
  field !== 'status'
    ? textOf(now[field]) === textOf(change[field])
    : textOf(now.status) === textOf(change.status) || (textOf(now.status) !== CLOSED && Number(now.status) > Number(change.status))

/** What `changed` has made, as a commitment: its fields tell whether one went through whose answer was lost. */
export const changeOfBooking = (deed: string, fields: Field[]) => ({
  deed,
  place: '预约列表',
  send: (change: AppointmentChange) => strictly(updateGrainControlDetail(change), `${deed}失败`),
  find: async (change: AppointmentChange) => {
    const bookings = await pastBookings(textOf(change.mobile), '预约记录加载失败')
    const now = bookings.find(({ id }) => textOf(id) === textOf(change.id))
    return !!now && fields.every((field) => isTaken(now, change, field))
  },
})
