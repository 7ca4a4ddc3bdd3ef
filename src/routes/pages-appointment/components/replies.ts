// Reads the backend's responses for the appointment pages. The rows of a list are in `data`, `data.records` or `data.list`.
import { assertObjectReply } from '@/api/common/request'
import type { Reply } from '@/api/common/request'
import { getGrainControlDetailListByMobile } from '@/api/grainControl'
import type { Appointment, DriverAppointment, ListOrPage } from '@/api/grainControl'
import { dataToShow, recordToShow, okData, throwUnexpectedReply } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { UserError } from '@/utils/userError'

/** `defaultMessage` is shown to the user if the backend sends no message. */
const withDefaultMessage = <T>(reply: Reply<T>, defaultMessage: string): Reply<T> => ({
  ...reply,
  message: reply.message || defaultMessage,
})

/** Returns the data to show. Throws the response if it is a refusal without data. */
export const readData = <T>(reply: Reply<T>, defaultMessage: string): T | null => dataToShow(withDefaultMessage(reply, defaultMessage))

/** Returns the record to show, or an empty object if there is none yet. Throws the response if it is a refusal without data. */
export const readRecord = <T extends object>(reply: Reply<T>, defaultMessage: string): Partial<T> =>
  recordToShow(withDefaultMessage(reply, defaultMessage)) ?? {}

/** For `useCommitment`: returns the whole response of a submission, and throws if its code isn't success. */
export async function requireSuccess<T>(call: Promise<Reply<T>>, defaultMessage: string): Promise<Reply<T>> {
  const reply = await call
  assertObjectReply(reply)
  if (!isOk(reply)) throw new UserError(reply.message || defaultMessage)
  return reply
}

/** Reads a record of the depots' own system. The gateway forwards it as an object or as JSON text. */
export function readForwardedRecord<T extends object>(reply: Reply<{ data?: T | string | null }>, defaultMessage: string): Partial<T> {
  const { data } = readRecord(reply, defaultMessage)
  const forwardedData = (typeof data === 'string' ? JSON.parse(data || 'null') : (data ?? null)) as T | null
  return recordToShow({ ...reply, data: forwardedData }) ?? {}
}

export function getRows<Row>(data: ListOrPage<Row> | null | undefined): Row[] {
  if (data && typeof data !== 'object') return throwUnexpectedReply()
  const rows = Array.isArray(data) ? data : ([data?.records, data?.list].find((rows) => rows?.length) ?? [])
  return Array.isArray(rows) ? rows.filter((row) => row !== null) : throwUnexpectedReply()
}

const normalizeFieldNames = ({ driverMobile, driverName, plateNo, ...booking }: DriverAppointment): Appointment => ({
  ...booking,
  mobile: toTrimmedText(booking.mobile) || toTrimmedText(driverMobile),
  name: booking.name || driverName,
  cardNo: booking.cardNo || plateNo,
})

/** Reads bookings, and puts driver and plate into the fields that a change of the booking sends (`mobile`, `name`, `cardNo`). */
export const readBookings = (data: ListOrPage<DriverAppointment> | null | undefined): Appointment[] =>
  getRows(data).map(normalizeFieldNames)

/** Fetches the bookings of a phone number, to suggest drivers and trucks, and to find out whether a booking was saved. */
export const fetchPastBookings = async (phone: string, defaultMessage: string): Promise<Appointment[]> =>
  readBookings(okData(withDefaultMessage(await getGrainControlDetailListByMobile(phone), defaultMessage)))
