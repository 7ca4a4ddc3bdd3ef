// The native shell around the page. Loaded on a phone only.
import { App } from '@capacitor/app'
import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core'
import { SplashScreen } from '@capacitor/splash-screen'

export const hideLaunchScreen = () => SplashScreen.hide()

/** Android's way back: a key, or a stroke from the edge of the screen. */
export const onBackKey = (listener: () => void) => App.addListener('backButton', listener)

/** Each address with which another app or a message opens this one, the first one too. */
export const onAppUrlOpen = (open: (address: URL) => void) => App.addListener('appUrlOpen', ({ url }) => open(new URL(url)))

/** The app goes to the back as it is. */
export const minimizeApp = () => App.minimizeApp()

export function colourStatusBar(text: 'black' | 'white'): Promise<void> {
  // An older Android leaves the page below the bar, on a light ground.
  const covered = document.documentElement.style.getPropertyValue('--safe-area-inset-top') !== '0px'
  const style = text === 'white' && covered ? SystemBarsStyle.Dark : SystemBarsStyle.Light
  return SystemBars.setStyle({ style, bar: SystemBarType.StatusBar })
}
