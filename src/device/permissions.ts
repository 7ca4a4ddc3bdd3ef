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

const open = new Map<string, Promise<PermissionResult>>()

/** Android has one question open at a time. Who asks the same meanwhile shares its answer; other questions wait. */
export function requestPermissions(permissions: string[]): Promise<PermissionResult> {
  const question = permissions.join()
  const answer =
    open.get(question) ??
    Promise.allSettled(open.values())
      .then(() => plugin().request({ permissions }))
      .finally(() => open.delete(question))
  open.set(question, answer)
  return answer
}

export const openAppSettings = async () => plugin().openSettings()
