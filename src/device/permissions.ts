// Permissions of an Android phone. Other systems ask by themselves when something is used.
import { nativePlugin } from './platform'

/** Names of permissions, by what the user said. */
export interface PermissionResult {
  granted: string[]
  deniedPresent: string[]
  deniedAlways: string[]
}

/** Our own part of the native project. */
interface PhonePermissions {
  request(options: { permissions: string[] }): Promise<PermissionResult>
  /** The app's page in the phone's settings. */
  openSettings(): Promise<void>
}

const plugin = () => {
  const found = nativePlugin<PhonePermissions>('PhonePermissions')
  if (!found) throw new Error('The native project lacks PhonePermissions')
  return found
}

export const requestPermissions = async (permissions: string[]) => plugin().request({ permissions })
export const openAppSettings = async () => plugin().openSettings()
