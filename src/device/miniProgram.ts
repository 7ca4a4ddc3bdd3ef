import { appEnv } from '@/utils/environment'
import { makerPlugin } from './makerPlugins'

/** Opens a mini-program of the messaging platform: the released one in production, elsewhere the one on trial. */
export async function appJumpMiniPro(id: string, path = ''): Promise<void> {
  await makerPlugin('Messaging').launchMiniProgram({ id, path, type: appEnv === 'prod' ? 0 : 2 })
}
