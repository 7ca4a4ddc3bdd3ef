import type { Reply } from '@/api/common/request'

export type SuccessfulReply<T> = Reply<T> & { code: '10000' | 10000 | 200; data: T }

/** Success codes: "10000" from the gateway, 200 from the finance platform. */
const SUCCESS_CODES = ['10000', '200']

/** Whether a reply has a success code. A reply without a code is successful unless `success` is false. */
export function isOk<T>(reply: Reply<T> | null | undefined | false): reply is SuccessfulReply<T> {
  if (!reply || typeof reply !== 'object') return false
  const { code, success } = reply as Partial<Reply>
  return code ? SUCCESS_CODES.includes(String(code)) : success !== false
}

/** Like `isOk`, for endpoints whose flag `success` or `successful` counts, whatever the code is. */
export function isSuccess<T>(reply: Reply<T> & { successful?: boolean }): boolean {
  const flag = reply.success ?? reply.successful
  return (flag ?? null) === null ? isOk(reply) : ['true', '1'].includes(String(flag))
}
