import type { Reply } from '@/api/common/request'
import { signChangeContract, signContract } from '@/api/grainBank'
import { UserError } from '@/utils/userError'

/** Starts the signature of a cooperation agreement (`type` 0) or of a change to one (any other `type`). */
export async function startSignature({ id = '', type, protocolCode = '' }: Partial<Record<string, string>>): Promise<Reply> {
  if (!id && !protocolCode) throw new UserError('未获取合作协议')
  return Number(type) === 0 ? signContract(id) : signChangeContract(protocolCode)
}
