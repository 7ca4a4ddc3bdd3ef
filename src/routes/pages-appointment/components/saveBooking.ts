import { updateGrainControlDetail } from '@/api/grainControl'
import type { Appointment, AppointmentChange } from '@/api/grainControl'
import { normalizePlate } from '@/components/plate/plates'
import { navigateBack, previousPage } from '@/navigation'
import { ignoreFailure } from '@/utils/cancelled'
import { NoResponse } from '@/utils/noResponse'
import { formatQuantity } from '@/utils/quantity'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { UserError } from '@/utils/userError'
import type AppointmentConfirmDialog from './AppointmentConfirmDialog.vue'
import { sellerPhone, getBookingState } from './bookings'
import { fetchPastBookings, requireSuccess } from './replies'

/** Exposed by pages that show a booking. A form that changed the booking calls `applyChange` to update the page below it. */
export interface BookingPage {
  applyChange: (change: AppointmentChange) => void
}

type Field = 'status' | 'mobile' | 'cardNo' | 'sendDate'

/** Normalizes plates, which may contain a dot. */
const getComparableValue = (booking: AppointmentChange | undefined, field: Field): string =>
  field === 'cardNo' ? normalizePlate(toTrimmedText(booking?.cardNo)) : toTrimmedText(booking?.[field])

/** The backend finds a booking by its driver's phone number or by its seller's. */
async function fetchCurrentBooking(booking: Appointment): Promise<Appointment | undefined> {
  const phones = new Set([toTrimmedText(booking.mobile), sellerPhone(booking)].filter(Boolean))
  for (const phone of phones) {
    const currentBooking = (await fetchPastBookings(phone, '预约记录加载失败')).find(
      ({ id }) => toTrimmedText(id) === toTrimmedText(booking.id),
    )
    if (currentBooking) return currentBooking
  }
  return undefined
}

/**
 * Returns the current booking if it has changed since the page loaded it: driver and seller can both change it on their own
 * phones. A change sends the whole booking, so sending an outdated one would undo the other person's change.
 */
export async function fetchBookingIfChanged(booking: Appointment): Promise<Appointment | undefined> {
  const currentBooking = await fetchCurrentBooking(booking).catch((error) => {
    // Without a response, stop: the truck may already have departed.
    if (error instanceof NoResponse) throw error
    // After a refusal, go on: the backend checks the change itself.
    return ignoreFailure(error)
  })
  const hasChanged = (['status', 'mobile', 'cardNo'] as const).some(
    (field) =>
      booking[field] !== undefined &&
      getComparableValue(currentBooking, field) &&
      getComparableValue(currentBooking, field) !== getComparableValue(booking, field),
  )
  return hasChanged ? currentBooking : undefined
}

const getChangedText = (currentBooking: Appointment): string =>
  `预约单现在是“${getBookingState(currentBooking).name}”${currentBooking.cardNo ? `，车牌${currentBooking.cardNo}` : ''}，和刚才看到的不同，请核对后再操作。`

/** Thrown instead of sending a change if the booking has changed since the page loaded it. */
export class BookingChangedError extends UserError {
  currentBooking: Appointment

  constructor(currentBooking: Appointment) {
    super(getChangedText(currentBooking))
    this.currentBooking = currentBooking
  }
}

/** Tells the user that the booking was changed elsewhere, updates the previous page and returns to it. */
export async function leaveOutdatedForm(
  { currentBooking, message }: BookingChangedError,
  dialog: InstanceType<typeof AppointmentConfirmDialog>,
): Promise<void> {
  previousPage<BookingPage>()?.applyChange?.(currentBooking)
  await dialog.open({ content: message, confirmText: '我知道了', showCancel: false })
  await navigateBack()
}

/** Status code of a booking that was cancelled or whose transport was stopped (已关闭). */
export const CANCELLED_STATUS = '5'

/** Whether the backend has applied a change. A later status proves it too, except "cancelled", which can follow any status. */
const isApplied = (currentBooking: Appointment, change: AppointmentChange, field: Field) =>
  field !== 'status'
    ? getComparableValue(currentBooking, field) === getComparableValue(change, field)
    : toTrimmedText(currentBooking.status) === toTrimmedText(change.status) ||
      (toTrimmedText(currentBooking.status) !== CANCELLED_STATUS && Number(currentBooking.status) > Number(change.status))

interface ChangeInput {
  /** The booking as the page loaded it. */
  booking: Appointment
  change: AppointmentChange
}

/**
 * Options of `useCommitment` for a change from `createBookingChange`. After a lost response, `fields` show whether the change was
 * applied. Each change sends the whole booking, so all changes share one key: the next one waits for the previous one, and isn't sent if
 * the booking has changed.
 */
export const createChangeOptions = (action: string, fields: Field[]) => ({
  key: 'changeBooking',
  action,
  resultPageTitle: '预约列表',
  subjectId: ({ change }: ChangeInput) => change.id,
  subjectName: ({ change: { cardNo, mobile, mount } }: ChangeInput) =>
    [cardNo || mobile, mount && `${formatQuantity(mount)}吨`].filter(Boolean).join('，'),
  getInputToCompare: ({ change }: ChangeInput) => fields.map((field) => [field, getComparableValue(change, field)]),
  prepare: async ({ booking }: ChangeInput) => {
    const currentBooking = await fetchBookingIfChanged(booking)
    if (currentBooking) throw new BookingChangedError(currentBooking)
  },
  send: ({ change }: ChangeInput) => requireSuccess(updateGrainControlDetail(change), `${action}失败`),
  findResult: async ({ change }: ChangeInput) => {
    const bookings = await fetchPastBookings(toTrimmedText(change.mobile), '预约记录加载失败')
    const currentBooking = bookings.find(({ id }) => toTrimmedText(id) === toTrimmedText(change.id))
    return !!currentBooking && fields.every((field) => isApplied(currentBooking, change, field))
  },
})
