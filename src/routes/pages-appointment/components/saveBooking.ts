import { updateGrainControlDetail } from '@/api/grainControl'
import type { Appointment, AppointmentChange } from '@/api/grainControl'
import { normalizePlate } from '@/components/plate/plates'
import { navigateBack, previousPage } from '@/navigation'
import { ignoreFailure } from '@/utils/cancelled'
import { withSpinner } from '@/utils/feedback'
import { NoAnswer } from '@/utils/noAnswer'
import { toTrimmedText } from '@/utils/toTrimmedText'
import type AppointmentConfirmDialog from './AppointmentConfirmDialog.vue'
import { sellerPhone, stateOf } from './bookings'
import { pastBookings, strictly } from './replies'

/** What a page exposes that shows a booking while others lie on top of it: otherwise its next step undoes theirs. */
export interface ShowsBooking {
  takeChange: (change: AppointmentChange) => void
}

type Field = 'status' | 'mobile' | 'cardNo' | 'sendDate'

/** A plate is the same with its dot and without. */
const valueOf = (booking: AppointmentChange | undefined, field: Field): string =>
  field === 'cardNo' ? normalizePlate(toTrimmedText(booking?.cardNo)) : toTrimmedText(booking?.[field])

/** A booking stands under its driver's phone and under its seller's. */
async function asItIsNow(booking: Appointment): Promise<Appointment | undefined> {
  const phones = new Set([toTrimmedText(booking.mobile), sellerPhone(booking)].filter(Boolean))
  for (const phone of phones) {
    const now = (await pastBookings(phone, '预约记录加载失败')).find(({ id }) => toTrimmedText(id) === toTrimmedText(booking.id))
    if (now) return now
  }
  return undefined
}

/**
 * The booking as it is now, if it has gone on since the page has asked for it: its driver and its seller have phones of their
 * own. Whoever changes it sends all of it, and would undo what the other one did.
 */
export async function goneOn(booking: Appointment): Promise<Appointment | undefined> {
  const now = await asItIsNow(booking).catch((trouble) => {
    // Where it is refused, the change itself will tell. Without an answer the truck may have set out by now.
    if (trouble instanceof NoAnswer) throw trouble
    return ignoreFailure(trouble)
  })
  const hasChanged = (['status', 'mobile', 'cardNo'] as const).some(
    (field) => booking[field] !== undefined && valueOf(now, field) && valueOf(now, field) !== valueOf(booking, field),
  )
  return hasChanged ? now : undefined
}

export const goneOnText = (now: Appointment): string =>
  `预约单现在是“${stateOf(now).name}”${now.cardNo ? `，车牌${now.cardNo}` : ''}，和刚才看到的不同，请核对后再操作。`

/** For a form that changes a booking: where it has gone on, the form says so and makes way for the page that shows it. */
export async function leaveIfGoneOn(
  booking: Appointment,
  dialog: InstanceType<typeof AppointmentConfirmDialog>,
  waiting?: string,
): Promise<boolean> {
  const now = await withSpinner(() => goneOn(booking), waiting)
  if (!now) return false
  previousPage<ShowsBooking>()?.takeChange?.(now)
  await dialog.open({ content: goneOnText(now), confirmText: '我知道了', showCancel: false })
  await navigateBack()
  return true
}

/** Cancelled, by whomever. */
export const CLOSED = '5'

/** A later state has come after the one that was wanted; but whoever has closed it hasn't set out. */
const isTaken = (now: Appointment, change: AppointmentChange, field: Field) =>
  field !== 'status'
    ? valueOf(now, field) === valueOf(change, field)
    : toTrimmedText(now.status) === toTrimmedText(change.status) ||
      (toTrimmedText(now.status) !== CLOSED && Number(now.status) > Number(change.status))

/**
 * What `changed` has made, as a commitment: its fields tell whether one went through whose answer was lost. Each sends the whole
 * booking, so the next one waits for it, whatever it changes.
 */
export const changeOfBooking = (action: string, fields: Field[]) => ({
  key: 'changeBooking',
  action,
  resultPage: '预约列表',
  subjectId: (change: AppointmentChange) => change.id,
  compareBy: (change: AppointmentChange) => fields.map((field) => [field, valueOf(change, field)]),
  send: (change: AppointmentChange) => strictly(updateGrainControlDetail(change), `${action}失败`),
  findResult: async (change: AppointmentChange) => {
    const bookings = await pastBookings(toTrimmedText(change.mobile), '预约记录加载失败')
    const now = bookings.find(({ id }) => toTrimmedText(id) === toTrimmedText(change.id))
    return !!now && fields.every((field) => isTaken(now, change, field))
  },
})
