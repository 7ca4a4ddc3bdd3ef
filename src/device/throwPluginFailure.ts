import { Cancelled } from '@/utils/cancelled'
import { UserError } from '@/utils/userError'

/**
 * Throws the app's own error for a failure of the camera, album or scanner. Each plug-in has different error codes, so this compares
 * their messages.
 */
export function throwPluginFailure(error: unknown): never {
  const { message } = error as Error
  if (/cancell?ed/i.test(message)) throw new Cancelled()
  if (/access|permission/i.test(message)) throw new UserError('请先在手机设置中允许Tillmora使用相机和相册', { cause: error })
  throw error
}
