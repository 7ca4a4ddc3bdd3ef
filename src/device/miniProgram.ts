import { appEnv } from '@/utils/environment'
import { vendorPlugin } from './vendorPlugins'

/** Opens a mini-program of the messaging platform: in production its release, otherwise its trial version. */
export async function appJumpMiniPro(id: string, path = ''): Promise<void> {
  await vendorPlugin('Messaging').launchMiniProgram({ id, path, type: appEnv === 'prod' ? 0 : 2 })
}
