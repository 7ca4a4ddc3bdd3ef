import type { Reply } from '@/api/common/request'
import { UserError } from '@/utils/userError'

/** What a reply of the land services brings. They say yes by `success`; a refusal is thrown in their words, or in ours. */
export function accepted<T>(reply: Reply<T>, refusal = reply.message): T {
  if (Number(reply.success) !== 1) throw new UserError(refusal || '没有成功，请稍后再试')
  return reply.data as T
}

/** The same where only the record counts, whatever else the reply says. */
export function recordFrom<T>(reply: Reply<T>): T {
  if (!reply.data) throw new UserError(reply.message || '没有找到记录，请稍后再试')
  return reply.data
}
