// Which phone the app runs on.

interface Shell {
  getPlatform(): 'android' | 'ios' | 'web'
}

/** The native shell announces itself before the app loads. */
const shell = (globalThis as { Capacitor?: Shell }).Capacitor?.getPlatform()

export const system: 'android' | 'ios' | 'browser' = shell === 'android' || shell === 'ios' ? shell : 'browser'
