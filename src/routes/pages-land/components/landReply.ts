import type { Reply } from '@/api/common/request'
import { isSuccess } from '@/utils/isOk'

/** What came of something that was done. The land services say yes by `success`. */
export function accepted<T>(reply: Reply<T>): T {
  if (!isSuccess(reply)) throw reply
  return reply.data as T
}
