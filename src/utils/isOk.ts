import type { Reply } from '@/api/common/request'

export type SuccessfulReply<T> = Reply<T> & { code: '10000' | 10000 | 200; data: T }

/** "10000" is the gateway's yes, 200 the finance platform's. */
const YES = ['10000', '200']

/** Whether a reply says yes: by its code, or where that is missing by not saying no. */
export function isOk<T>(reply: Reply<T> | null | undefined | false): reply is SuccessfulReply<T> {
  if (!reply || typeof reply !== 'object') return false
  const { code, success } = reply as Partial<Reply>
  return code ? YES.includes(String(code)) : success !== false
}

/** The same for endpoints that say it by their flag, whatever the code is. */
export function isSuccess<T>(reply: Reply<T> & { successful?: boolean }): boolean {
  const flag = reply.success ?? reply.successful
  return (flag ?? null) === null ? isOk(reply) : ['true', '1'].includes(String(flag))
}
