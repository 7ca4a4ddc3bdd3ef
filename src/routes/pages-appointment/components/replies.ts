// Reads the backend's responses for the appointment pages. Lists have their rows in one of three places.
import { assertObjectReply } from '@/api/common/request'
import type { Reply } from '@/api/common/request'
import { getGrainControlDetailListByMobile } from '@/api/grainControl'
import type { Appointment, DriverRecord, ListOrPage } from '@/api/grainControl'
import { dataToShow, recordToShow, okData, throwUnexpectedReply } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { UserError } from '@/utils/userError'

/** `failure` is the message for the user if the backend sends none. */
const withMessage = <T>(reply: Reply<T>, failure: string): Reply<T> => ({ ...reply, message: reply.message || failure })

/** Returns the data to show. Throws the response if it is a refusal without data. */
export const readData = <T>(reply: Reply<T>, failure: string): T | null => dataToShow(withMessage(reply, failure))

/** The same for a record; an empty object if there is none yet. */
export const readRecord = <T extends object>(reply: Reply<T>, failure: string): Partial<T> =>
  recordToShow(withMessage(reply, failure)) ?? {}

/** For `useCommitment`: returns the whole response of a submission, and throws if its code isn't success. */
export async function requireSuccess<T>(call: Promise<Reply<T>>, failure: string): Promise<Reply<T>> {
  const reply = await call
  assertObjectReply(reply)
  if (!isOk(reply)) throw new UserError(reply.message || failure)
  return reply
}

/** Reads a record of the depots' own system. The gateway forwards it as an object or as JSON text. */
export function readForwardedRecord<T extends object>(reply: Reply<{ data?: T | string | null }>, failure: string): Partial<T> {
  const { data } = readRecord(reply, failure)
  const forwardedData = (typeof data === 'string' ? JSON.parse(data || 'null') : (data ?? null)) as T | null
  return recordToShow({ ...reply, data: forwardedData }) ?? {}
}

export function rowsOf<Row>(data: ListOrPage<Row> | null | undefined): Row[] {
  if (data && typeof data !== 'object') return throwUnexpectedReply()
  const rows = Array.isArray(data) ? data : ([data?.records, data?.list].find((rows) => rows?.length) ?? [])
  return Array.isArray(rows) ? rows.filter((row) => row !== null) : throwUnexpectedReply()
}

const normalizeFieldNames = ({ driverMobile, driverName, plateNo, ...booking }: DriverRecord): Appointment => ({
  ...booking,
  mobile: toTrimmedText(booking.mobile) || toTrimmedText(driverMobile),
  name: booking.name || driverName,
  cardNo: booking.cardNo || plateNo,
})

/** The backend has two names for driver and plate. A change sends the whole booking, so a value under the other name would be lost. */
export const readBookings = (data: ListOrPage<DriverRecord> | null | undefined): Appointment[] => rowsOf(data).map(normalizeFieldNames)

/** Earlier bookings of a phone number. They offer their drivers and trucks again, and show whether a booking was made or changed. */
export const fetchPastBookings = async (phone: string, failure: string): Promise<Appointment[]> =>
  readBookings(okData(withMessage(await getGrainControlDetailListByMobile(phone), failure)))
