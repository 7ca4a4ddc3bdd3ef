// What a page takes from a reply: to show it, to know whether there is any, for a hint, or to act on it.
import type { Reply } from '@/api/common/request'
import { ignoreFailure } from './cancelled'
import { isOk } from './isOk'
import { hasValue } from './hasValue'
import { UserError } from './userError'

/** Something else than what was promised would be drawn as rows and sums of nothing. */
export function throwUnexpectedReply(): never {
  throw new TypeError('The reply brings something else than it promises')
}

/** A record that is gone leaves a gap in some lists. */
const rowsOf = <Row>(data: Row[] | null | undefined): Row[] =>
  Array.isArray(data || []) ? (data || []).filter((row) => row !== null) : throwUnexpectedReply()

const recordOf = <T extends object | null>(data: T | null | undefined): T =>
  typeof (data || {}) === 'object' && !Array.isArray(data) ? ((data || null) as T) : throwUnexpectedReply()

// ---- what the page shows ----

/** A record without fields, a list or page without rows and an empty text tell nothing. */
function tells(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return hasValue(value)
  const { records = undefined, list = records } = value as { records?: unknown; list?: unknown }
  return Object.values(list === undefined ? value : (list ?? [])).some(tells)
}

/** Many a record comes as a refusal. Only one that tells nothing is a no. */
const isAnswer = (reply: Reply): boolean => isOk(reply) || tells(Object(reply).data)

/** What a reply tells, whatever its code says. Where it tells nothing, the refusal is thrown, for `useLoad` and the app's error net. */
export function dataToShow<T>(reply: Reply<T>): T {
  if (!isAnswer(reply)) throw reply
  return reply.data as T
}

export const listToShow = <Row>(reply: Reply<Row[] | null>): Row[] => rowsOf(dataToShow(reply))
export const recordToShow = <T extends object | null>(reply: Reply<T>): T => recordOf(dataToShow(reply))
/** The rows of a page, where it calls them records. */
export const rowsToShow = <Row>(reply: Reply<{ records: Row[] } | null>): Row[] => recordToShow(reply)?.records ?? []

/** The same, but empty where it is refused: for places where "there is none" comes as a refusal. */
export const listOrEmpty = <Row>(reply: Reply<Row[] | null>): Row[] => (isAnswer(reply) ? rowsOf(reply.data) : [])
export const recordOrNull = <T extends object | null>(reply: Reply<T>): T | null => (isAnswer(reply) ? recordOf(reply.data) : null)

/** For what is only asked to help: where nobody tells it, be it refused or without an answer, the page goes on without. */
export const optionalList = async <Row>(question: Promise<Reply<Row[] | null>>): Promise<Row[]> =>
  (await question.then(listOrEmpty).catch(ignoreFailure)) ?? []
export const optionalRecord = async <T extends object | null>(question: Promise<Reply<T>>): Promise<T | null> =>
  (await question.then(recordOrNull).catch(ignoreFailure)) ?? null

// ---- what something is concluded from ----

/**
 * What a yes brings. A no is thrown, also beside data: for what was done; for a permission; for what "is gone", "isn't there yet"
 * or "is settled"; for a list that is sent back whole; for a price or sum that somebody agrees to.
 */
export function okData<T>(reply: Reply<T>): T {
  if (!isOk(reply)) throw reply
  return reply.data
}

export const okList = <Row>(reply: Reply<Row[] | null>): Row[] => rowsOf(okData(reply))
export const okRecord = <T extends object | null>(reply: Reply<T>): T => recordOf(okData(reply))
export const okRows = <Row>(reply: Reply<{ records: Row[] } | null>): Row[] => okRecord(reply)?.records ?? []

/** For a record without which there is nothing to show. `useLoad` sees to this by itself where the record is all it asks for. */
export function requireFound<T>(record: T, nothing = '没有找到这条记录'): NonNullable<T> {
  if (record === null || record === undefined) throw new UserError(nothing)
  return record
}
