import type { Reply } from '@/api/common/request'

export type Accepted<T> = Reply<T> & { code: '10000' | 10000; data: T }

/** The usual test of a gateway reply. Where only the text "10000" counts, compare with `ReturnCode.OK`. */
export const isOk = <T>(reply: Reply<T> | null | undefined | false): reply is Accepted<T> =>
  !!reply && Number(reply.code) === 10000
