import type { Reply } from '@/api/common/request'
import { isSuccess } from '@/utils/isOk'

/** Returns a reply's data, or throws the reply if it is a refusal. Land requests report success in the field `success`. */
export function dataOrThrow<T>(reply: Reply<T>): T {
  if (!isSuccess(reply)) throw reply
  return reply.data as T
}
