import type { Reply } from '@/api/common/request'
import { UserError } from './userError'
import { isTold } from './isTold'

export type Accepted<T> = Reply<T> & { code: '10000' | 10000 | 200; data: T }

/** "10000" is the gateway's yes, 200 the finance platform's. */
const YES = ['10000', '200']

/** Whether a reply says yes: by its code, or where that is missing by not saying no. */
export function isOk<T>(reply: Reply<T> | null | undefined | false): reply is Accepted<T> {
  if (!reply || typeof reply !== 'object') return false
  const { code, success } = reply as Partial<Reply>
  return code ? YES.includes(String(code)) : success !== false
}

/** The same for endpoints that say it by their flag, whatever the code is. */
export function isSuccess<T>(reply: Reply<T> & { successful?: boolean }): boolean {
  const flag = reply.success ?? reply.successful
  return (flag ?? null) === null ? isOk(reply) : ['true', '1'].includes(String(flag))
}

/**
 * What a reply tells, whatever its code says: many a "nothing there" and many a record comes as a refusal. Only one that
 * tells nothing is thrown, for `useLoad` and the app's error net to tell.
 */
export function dataOf<T>(reply: Reply<T>): T {
  if (!isOk(reply) && !isTold(reply.data)) throw reply
  return reply.data as T
}

/** What came of something that was done. There a no is a refusal, also beside data. */
export function outcomeOf<T>(reply: Reply<T>): T {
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

/** The list in a reply, empty also where it is refused. A record that is gone leaves a gap in some. */
export function listIn<Row>({ data }: Reply<Row[] | null>): Row[] {
  const list = data || []
  return Array.isArray(list) ? list.filter((row) => row !== null) : unexpected()
}

/** The record in a reply, none also where it is refused. */
export const recordIn = <T extends object | null>({ data }: Reply<T>): T | null =>
  typeof (data || {}) === 'object' && !Array.isArray(data) ? data || null : unexpected()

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

/** The rows of a page that a reply brings, where it calls them records. */
export const recordsOf = <Row>(reply: Reply<{ records: Row[] } | null>): Row[] => recordOf(reply)?.records ?? []
