// Capacitor's settings, one export each. native/ holds everything else that is specific to Android or iOS.
import { appId, appName, ground, plainHosts, server as address } from './native/settings.mjs'

export { appId, appName }
export const webDir = 'dist'
export const backgroundColor = ground
/** Capacitor's log would contain the session token. */
export const loggingBehavior = 'none'
export const server = address ? { url: address } : {}
/** The oldest WebView that supports all features the code uses. Huawei's WebView 12 is based on version 92. */
export const android = { minWebViewVersion: 92, minHuaweiWebViewVersion: 12, allowMixedContent: plainHosts.length > 0 }

export const plugins = {
  SystemBars: { style: 'LIGHT', initialViewportFitValueHint: 'cover' },
  // The app hides the splash screen when the first page is shown. The duration is a limit in case that never happens.
  SplashScreen: { launchShowDuration: 8000, backgroundColor: ground },
  Keyboard: { style: 'LIGHT' },
}
