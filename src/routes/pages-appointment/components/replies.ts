// How the appointment pages read the backend's answers, whose rows come in one of three places.
import { assertObjectReply } from '@/api/common/request'
import type { Reply } from '@/api/common/request'
import { getGrainControlDetailListByMobile } from '@/api/grainControl'
import type { Appointment, DriverRecord, ListReply } from '@/api/grainControl'
import { dataToShow, recordToShow, okData, throwUnexpectedReply } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { UserError } from '@/utils/userError'

/** `failure` says what went wrong where the backend doesn't. */
const inWords = <T>(reply: Reply<T>, failure: string): Reply<T> => ({ ...reply, message: reply.message || failure })

/** What an answer tells. One that tells nothing is thrown. */
export const told = <T>(reply: Reply<T>, failure: string): T | null => dataToShow(inWords(reply, failure))

/** The same for a record, empty where there is none yet. */
export const toldRecord = <T extends object>(reply: Reply<T>, failure: string): Partial<T> => recordToShow(inWords(reply, failure)) ?? {}

/** The whole answer to what was done, for a commitment. */
export async function strictly<T>(call: Promise<Reply<T>>, failure: string): Promise<Reply<T>> {
  const reply = await call
  assertObjectReply(reply)
  if (!isOk(reply)) throw new UserError(reply.message || failure)
  return reply
}

/** What the depots' own system says, which the gateway hands on as a record or as its text. */
export function forwarded<T extends object>(reply: Reply<{ data?: T | string | null }>, failure: string): Partial<T> {
  const { data } = toldRecord(reply, failure)
  const said = (typeof data === 'string' ? JSON.parse(data || 'null') : (data ?? null)) as T | null
  return recordToShow({ ...reply, data: said }) ?? {}
}

export function rowsOf<Row>(data: ListReply<Row> | null | undefined): Row[] {
  if (data && typeof data !== 'object') return throwUnexpectedReply()
  const rows = Array.isArray(data) ? data : ([data?.records, data?.list].find((rows) => rows?.length) ?? [])
  return Array.isArray(rows) ? rows.filter((row) => row !== null) : throwUnexpectedReply()
}

const byOneName = ({ driverMobile, driverName, plateNo, ...booking }: DriverRecord): Appointment => ({
  ...booking,
  mobile: toTrimmedText(booking.mobile) || toTrimmedText(driverMobile),
  name: booking.name || driverName,
  cardNo: booking.cardNo || plateNo,
})

/** Whoever changes a booking sends all of it: a driver or a plate that isn't seen would be lost. */
export const bookingsIn = (data: ListReply<DriverRecord> | null | undefined): Appointment[] => rowsOf(data).map(byOneName)

/** Earlier bookings under a phone. Drivers and cars are taken again of them, and they tell whether a booking is there or has gone on. */
export const pastBookings = async (phone: string, failure: string): Promise<Appointment[]> =>
  bookingsIn(okData(inWords(await getGrainControlDetailListByMobile(phone), failure)))
