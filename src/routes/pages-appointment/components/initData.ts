import type { GrainControlInit } from '@/api/grainControl'
import type { Reply } from '@/api/common/request'
import { ReturnCode } from '@/utils/enums'
import { UserError } from '@/utils/userError'

/** What a seller may bring, and under which contracts. */
export function initDataOf<Init extends GrainControlInit>({ code, message, data }: Reply<Init>, failure = '初始化数据加载失败'): Init {
  if (code !== ReturnCode.OK) throw new UserError(message || failure)
  return data ?? ({} as Init)
}
