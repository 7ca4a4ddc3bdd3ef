// The system on which the app runs, and access to its native plug-ins.
import { version as packageVersion } from '../../package.json'

/** The native part of the installed app. */
interface Shell {
  getPlatform(): string
  Plugins?: Record<string, unknown>
}

/** The native shell sets `Capacitor` before the app loads. In a browser the sandbox can simulate a shell. */
const { Capacitor, tillmoraSandbox } = globalThis as { Capacitor?: Shell; tillmoraSandbox?: Shell }
const shell = Capacitor && Capacitor.getPlatform() !== 'web' ? Capacitor : tillmoraSandbox

export type System = 'android' | 'ios' | 'browser'

const systems: Record<string, System> = { android: 'android', ios: 'ios' }
export const system: System = systems[shell?.getPlatform() ?? ''] ?? 'browser'

/** Returns a plug-in that isn't one of Capacitor's packages, or undefined if the app was built without it. */
export const getNativePlugin = <Plugin>(name: string) => shell?.Plugins?.[name] as Plugin | undefined

/** Returns the installed version, for instance "1.2.3". */
export async function appVersion(): Promise<string> {
  if (system === 'browser') return packageVersion
  const { App } = await import('@capacitor/app')
  const { version } = await App.getInfo().catch(() => ({ version: packageVersion }))
  return version
}

/** Returns manufacturer, model and system, for the reports of page visits. */
export async function deviceName(): Promise<string> {
  const { Device } = await import('@capacitor/device')
  const { manufacturer, model, operatingSystem, osVersion } = await Device.getInfo()
  return `${manufacturer} ${model} ${operatingSystem} ${osVersion}`
}
