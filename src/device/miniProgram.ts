import { appEnv } from '@/utils/environment'
import { vendorPlugin } from './vendorPlugins'

/** Opens a mini-program of the messaging platform: the released one in production, elsewhere the one on trial. */
export async function appJumpMiniPro(id: string, path = ''): Promise<void> {
  await vendorPlugin('Messaging').launchMiniProgram({ id, path, type: appEnv === 'prod' ? 0 : 2 })
}
