import type { Reply } from '@/api/common/request'
import { isOk } from '@/utils/isOk'
import { UserError } from '@/utils/userError'

/** What a reply of the finance platform brings. A refusal is thrown, in its own words where it has some. */
export function financeData<T>(reply: Reply<T>, otherwise = '数据有误'): T {
  if (!isOk(reply)) throw new UserError(reply.message || otherwise, { cause: reply })
  return reply.data
}
