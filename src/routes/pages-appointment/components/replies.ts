// How the appointment pages read the backend's answers: only the text "10000" is a yes, and rows come in one of three places.
import { getGrainControlDetailListByMobile } from '@/api/grainControl'
import type { DriverRecord, Rows } from '@/api/grainControl'
import type { Reply } from '@/api/common/request'
import { ReturnCode } from '@/utils/enums'
import { UserError } from '@/utils/userError'

/** What an answer brings. A refusal is thrown in the backend's words, or in `failure`'s where it has none. */
export function accepted<T>(reply: Reply<T>, failure: string): T | null {
  if (reply.code !== ReturnCode.OK) throw new UserError(reply.message || failure)
  return reply.data
}

export function rowsOf<Row>(data: Rows<Row> | null | undefined): Row[] {
  const rows = Array.isArray(data) ? data : (data?.records ?? data?.list)
  return Array.isArray(rows) ? rows : []
}

/** Earlier bookings under a phone, of which drivers and cars are taken again. */
export const pastBookings = async (phone: string, failure: string): Promise<DriverRecord[]> =>
  rowsOf(accepted(await getGrainControlDetailListByMobile(phone), failure))
