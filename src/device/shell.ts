// Functions of the native shell. A browser doesn't load this file.
import { App } from '@capacitor/app'
import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core'
import { SplashScreen } from '@capacitor/splash-screen'

export const hideLaunchScreen = () => SplashScreen.hide()

/** Calls the listener for Android's back key, and for its swipe from the edge of the screen. */
export const onBackKey = (listener: () => void) => App.addListener('backButton', listener)

/** Calls the listener for each link that opens the app, including the one with which it was started. */
export const onAppUrlOpen = (listener: (url: URL) => void) => App.addListener('appUrlOpen', ({ url }) => listener(new URL(url)))

/** Sends the app to the background. Its pages stay open. */
export const minimizeApp = () => App.minimizeApp()

export function setStatusBarTextColour(textColour: 'black' | 'white'): Promise<void> {
  // On an older Android the page begins below the status bar, which is light, so white text would be unreadable.
  const isBarOverPage = document.documentElement.style.getPropertyValue('--safe-area-inset-top') !== '0px'
  const style = textColour === 'white' && isBarOverPage ? SystemBarsStyle.Dark : SystemBarsStyle.Light
  return SystemBars.setStyle({ style, bar: SystemBarType.StatusBar })
}
