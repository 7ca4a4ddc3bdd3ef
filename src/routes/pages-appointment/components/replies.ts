// How the appointment pages read the backend's answers: only the text "10000" is a yes, and rows come in one of three places.
import { getGrainControlDetailListByMobile } from '@/api/grainControl'
import type { DriverRecord, Rows } from '@/api/grainControl'
import type { Reply } from '@/api/common/request'
import { ReturnCode } from '@/utils/enums'
import { recordOf, unexpected } from '@/utils/isOk'
import { UserError } from '@/utils/userError'

/** What an answer brings. A refusal is thrown in the backend's words, or in `failure`'s where it has none. */
export function accepted<T>(reply: Reply<T>, failure: string): T | null {
  if (reply.code !== ReturnCode.OK) throw new UserError(reply.message || failure)
  return reply.data
}

/** The same for a commitment, which wants the whole answer. */
export async function strictly<T>(call: Promise<Reply<T>>, failure: string): Promise<Reply<T>> {
  const reply = await call
  accepted(reply, failure)
  return reply
}

/** The same for a record, empty where there is none yet. */
export function acceptedRecord<T extends object>(reply: Reply<T>, failure: string): Partial<T> {
  accepted(reply, failure)
  return recordOf(reply) ?? {}
}

/** What the depots' own system says, which the gateway hands on as a record or as its text. */
export function forwarded<T extends object>(reply: Reply<{ data?: T | string | null }>, failure: string): Partial<T> {
  const { data } = acceptedRecord(reply, failure)
  const said = (typeof data === 'string' ? JSON.parse(data || 'null') : (data ?? null)) as T | null
  return recordOf({ ...reply, data: said }) ?? {}
}

export function rowsOf<Row>(data: Rows<Row> | null | undefined): Row[] {
  if (data && typeof data !== 'object') return unexpected()
  const rows = Array.isArray(data) ? data : ([data?.records, data?.list].find((rows) => rows?.length) ?? [])
  return Array.isArray(rows) ? rows.filter((row) => row !== null) : unexpected()
}

/** Earlier bookings under a phone, of which drivers and cars are taken again. */
export const pastBookings = async (phone: string, failure: string): Promise<DriverRecord[]> =>
  rowsOf(accepted(await getGrainControlDetailListByMobile(phone), failure))
