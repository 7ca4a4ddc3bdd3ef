import type { Reply } from '@/api/common/request'
import { UserError } from './userError'

export type Accepted<T> = Reply<T> & { code: '10000' | 10000; data: T }

// The backends say yes in three ways. What takes a reply takes the judge of its endpoint as well, as `accepts`.

/** The usual test of a gateway reply. Where only the text "10000" counts, compare with `ReturnCode.OK`. */
export const isOk = <T>(reply: Reply<T> | null | undefined | false): reply is Accepted<T> => !!reply && Number(reply.code) === 10000

/** The same for a reply of the finance platform, whose success is 200. */
export const isFinanceOk = <T>(reply: Reply<T>): reply is Reply<T> & { code: 200; data: T } => Number(reply.code) === 200

/** The same for endpoints that are judged by their flag, whatever the code says. */
export const isSuccess = <T>({ success, successful }: Reply<T> & { successful?: boolean }): boolean =>
  ['true', '1'].includes(String(success ?? successful))

/** What a reply brings. A refusal is thrown, for `useLoad` and the app's error net to tell. */
export function dataOf<T>(reply: Reply<T>): T {
  if (!isOk(reply)) throw reply
  return reply.data
}

/** Something else than what was promised would be drawn as rows and sums of nothing. */
export function unexpected(): never {
  throw new TypeError('The reply brings something else than it promises')
}

/** For a record without which there is nothing to show. `useLoad` sees to this by itself where the record is all it asks for. */
export function found<T>(record: T, nothing = '没有找到这条记录'): NonNullable<T> {
  if (record === null || record === undefined) throw new UserError(nothing)
  return record
}

/** The list in a reply, also in a refused one; empty where there is none. A record that is gone leaves a gap in some. */
export function listIn<Row>({ data }: Reply<Row[] | null>): Row[] {
  const list = data ?? []
  return Array.isArray(list) ? list.filter((row) => row !== null) : unexpected()
}

/** The record in a reply, also in a refused one. */
export const recordIn = <T extends object | null>({ data }: Reply<T>): T | null =>
  typeof (data ?? {}) === 'object' && !Array.isArray(data) ? data : unexpected()

/** The list that a reply brings, empty where it brings none. */
export function listOf<Row>(reply: Reply<Row[] | null>): Row[] {
  dataOf(reply)
  return listIn(reply)
}

/** The record that a reply brings. */
export function recordOf<T extends object | null>(reply: Reply<T>): T {
  dataOf(reply)
  return recordIn(reply) as T
}

/** The same for calls whose record counts whatever the code says. */
export const anyRecordOf = <T extends object | null>(reply: Reply<T>): T | null => (reply.data ? recordIn(reply) : recordOf(reply))
