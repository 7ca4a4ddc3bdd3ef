import { appEnv } from '@/utils/environment'
import { getVendorPlugin } from './vendorPlugins'

/** Opens a WeChat mini-program: in production its release, otherwise its trial version. */
export async function appJumpMiniPro(id: string, path = ''): Promise<void> {
  await getVendorPlugin('WeChat').launchMiniProgram({ id, path, type: appEnv === 'prod' ? 0 : 2 })
}
