// Reads the data of replies. docs/code.md explains which function fits which purpose.
import type { Reply } from '@/api/common/request'
import { ignoreFailure } from './cancelled'
import { isOk } from './isOk'
import { hasValue } from './hasValue'
import { UserError } from './userError'

/** Rejects data of another type than expected, which the page would otherwise show as empty rows and amounts of 0. */
export function throwUnexpectedReply(): never {
  throw new TypeError('The data of the reply has another type than expected')
}

/** Removes null rows, which some lists contain in place of deleted records. */
const rowsOf = <Row>(data: Row[] | null | undefined): Row[] =>
  Array.isArray(data || []) ? (data || []).filter((row) => row !== null) : throwUnexpectedReply()

const recordOf = <T extends object | null>(data: T | null | undefined): T =>
  typeof (data || {}) === 'object' && !Array.isArray(data) ? ((data || null) as T) : throwUnexpectedReply()

// ---- data that is only shown: a refusal that contains data counts as a success ----

/** Returns false for records without values, for lists and pages without rows, and for empty texts. */
function containsData(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return hasValue(value)
  const { records = undefined, list = records } = value as { records?: unknown; list?: unknown }
  return Object.values(list === undefined ? value : (list ?? [])).some(containsData)
}

/** Some endpoints return the requested data with an error code. Only a refusal without data counts as failed. */
const hasUsableData = (reply: Reply): boolean => isOk(reply) || containsData(Object(reply).data)

/** Returns the data, whatever the code is. Throws a refusal without data, which `useLoad` or the app's error handler then shows. */
export function dataToShow<T>(reply: Reply<T>): T {
  if (!hasUsableData(reply)) throw reply
  return reply.data as T
}

export const listToShow = <Row>(reply: Reply<Row[] | null>): Row[] => rowsOf(dataToShow(reply))
export const recordToShow = <T extends object | null>(reply: Reply<T>): T => recordOf(dataToShow(reply))
/** For paged lists, whose rows are in the field `records`. */
export const pageRowsToShow = <Row>(reply: Reply<{ records: Row[] } | null>): Row[] => recordToShow(reply)?.records ?? []

/** Like `listToShow`, but returns an empty list for a refusal: for endpoints that refuse when there are no rows. */
export const listOrEmpty = <Row>(reply: Reply<Row[] | null>): Row[] => (hasUsableData(reply) ? rowsOf(reply.data) : [])
export const recordOrNull = <T extends object | null>(reply: Reply<T>): T | null => (hasUsableData(reply) ? recordOf(reply.data) : null)

/** For data without which the page works too: a refusal or a missing response gives an empty list. */
export const optionalList = async <Row>(request: Promise<Reply<Row[] | null>>): Promise<Row[]> =>
  (await request.then(listOrEmpty).catch(ignoreFailure)) ?? []
export const optionalRecord = async <T extends object | null>(request: Promise<Reply<T>>): Promise<T | null> =>
  (await request.then(recordOrNull).catch(ignoreFailure)) ?? null

// ---- data on which the app bases decisions: every refusal is an error ----

/**
 * Returns the data of a successful reply and throws every refusal, even one with data. Use it after a submission, and for everything that
 * the app decides by: a permission, a price to agree to, "it was deleted", "it is paid", a list that is sent back completely.
 */
export function okData<T>(reply: Reply<T>): T {
  if (!isOk(reply)) throw reply
  return reply.data
}

export const okList = <Row>(reply: Reply<Row[] | null>): Row[] => rowsOf(okData(reply))
export const okRecord = <T extends object | null>(reply: Reply<T>): T => recordOf(okData(reply))
export const okPageRows = <Row>(reply: Reply<{ records: Row[] } | null>): Row[] => okRecord(reply)?.records ?? []

/** Throws an error if the record is missing. Not needed if a function for `useLoad` returns just the record: `useLoad` checks it. */
export function requireFound<T>(record: T, message = '没有找到这条记录'): NonNullable<T> {
  if (record === null || record === undefined) throw new UserError(message)
  return record
}
