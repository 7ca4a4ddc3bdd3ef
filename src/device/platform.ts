// Which phone the app runs on, and the way to its native plug-ins.
import { version as ownVersion } from '../../package.json'

interface Shell {
  getPlatform(): string
  Plugins?: Record<string, unknown>
}

/** The native shell announces itself before the app loads; in a browser the sandbox can play one. */
const { Capacitor, tillmoraSandbox } = globalThis as { Capacitor?: Shell; tillmoraSandbox?: Shell }
const shell = Capacitor && Capacitor.getPlatform() !== 'web' ? Capacitor : tillmoraSandbox

export type System = 'android' | 'ios' | 'browser'

const systems: Record<string, System> = { android: 'android', ios: 'ios' }
export const system: System = systems[shell?.getPlatform() ?? ''] ?? 'browser'

/** A plug-in that isn't one of Capacitor's own packages; nothing where the app runs without it. */
export const nativePlugin = <Plugin>(name: string) => shell?.Plugins?.[name] as Plugin | undefined

/** The installed version, three numbers joined by ".". */
export async function appVersion(): Promise<string> {
  if (system === 'browser') return ownVersion
  const { App } = await import('@capacitor/app')
  const { version } = await App.getInfo().catch(() => ({ version: ownVersion }))
  return version
}

/** Maker, model and system, for people who look into a trouble. */
export async function deviceName(): Promise<string> {
  const { Device } = await import('@capacitor/device')
  const { manufacturer, model, operatingSystem, osVersion } = await Device.getInfo()
  return `${manufacturer} ${model} ${operatingSystem} ${osVersion}`
}
