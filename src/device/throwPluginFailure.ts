import { Cancelled } from '@/utils/cancelled'
import { UserError } from '@/utils/userError'

/** A failure of the camera, album or scanner, as the app knows it. Each has codes of its own, but they say the same. */
export function throwPluginFailure(error: unknown): never {
  const { message } = error as Error
  if (/cancell?ed/i.test(message)) throw new Cancelled()
  if (/access|permission/i.test(message)) throw new UserError('请先在手机设置中允许Tillmora使用相机和相册', { cause: error })
  throw error
}
