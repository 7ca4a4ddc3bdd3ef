// The settings of the native shell, one export each. What the two projects need beyond them stands in native/.
import { appId, appName, ground, plainHosts, server as address } from './native/settings.mjs'

export { appId, appName }
export const webDir = 'dist'
export const backgroundColor = ground
/** The log would hold the session's token. */
export const loggingBehavior = 'none'
export const server = address ? { url: address } : {}
/** The oldest web view with all that the code uses. Huawei counts its own: its 12 is made of the others' 92. */
export const android = { minWebViewVersion: 92, minHuaweiWebViewVersion: 12, allowMixedContent: plainHosts.length > 0 }

export const plugins = {
  SystemBars: { style: 'LIGHT', initialViewportFitValueHint: 'cover' },
  // It goes when the first page stands; the time is for a page that never does.
  SplashScreen: { launchShowDuration: 8000, backgroundColor: ground },
  Keyboard: { style: 'LIGHT' },
}
