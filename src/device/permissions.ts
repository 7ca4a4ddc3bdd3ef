// Permissions of an Android phone. Other systems ask the user themselves when the app uses a function.
import { getNativePlugin } from './platform'

/** The names of permissions, grouped by the user's answer. After `deniedAlways`, Android doesn't ask the user again. */
export interface PermissionResult {
  granted: string[]
  deniedOnce: string[]
  deniedAlways: string[]
}

/** The app's own plug-in, see native/android/PhonePermissions.java. */
interface PhonePermissions {
  request(options: { permissions: string[] }): Promise<PermissionResult>
  /** Opens the app's page in the phone's settings. */
  openSettings(): Promise<void>
}

const getPlugin = () => {
  const plugin = getNativePlugin<PhonePermissions>('PhonePermissions')
  if (!plugin) throw new Error('The native project lacks PhonePermissions')
  return plugin
}

/** Requests that the user hasn't answered yet. The key lists their permissions. */
const pendingRequests = new Map<string, Promise<PermissionResult>>()

/** Android shows one permission dialog at a time. Equal requests share one dialog, and other requests wait for it. */
export function requestPermissions(permissions: string[]): Promise<PermissionResult> {
  const key = permissions.join()
  const result =
    pendingRequests.get(key) ??
    Promise.allSettled(pendingRequests.values())
      .then(() => getPlugin().request({ permissions }))
      .finally(() => pendingRequests.delete(key))
  pendingRequests.set(key, result)
  return result
}

export const openAppSettings = async () => getPlugin().openSettings()
