import type { Reply } from '@/api/common/request'
import { isSuccess } from '@/utils/isOk'
import { UserError } from '@/utils/userError'

/** What a reply of the land services brings. They say yes by `success`; a refusal without a reason is told in our words. */
export function accepted<T>(reply: Reply<T>, refusal = '没有成功，请稍后再试'): T {
  if (!isSuccess(reply)) throw new UserError(reply.message || refusal)
  return reply.data as T
}

/** The record of a reply, whatever else that says. */
export function recordFrom<T>(reply: Reply<T>): T {
  if (!reply.data) throw new UserError(reply.message || '没有找到记录，请稍后再试')
  return reply.data
}
