import type { Reply } from '@/api/common/request'
import { isSuccess } from '@/utils/isOk'

/** Returns the data of a successful reply and throws a refusal. The land services report success in the field `success`. */
export function dataOrThrow<T>(reply: Reply<T>): T {
  if (!isSuccess(reply)) throw reply
  return reply.data as T
}
