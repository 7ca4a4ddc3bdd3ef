// Installs a newer version of the app on an Android phone.
import { getNativePlugin } from './platform'

/** The app's own plug-in, see native/android/PhoneInstaller.java. */
interface PhoneInstaller {
  open(options: { path?: string }): Promise<void>
}

/** In milliseconds. For connecting, and for each wait for further data. */
const DOWNLOAD_TIMEOUT = 30_000

/**
 * Downloads a new version and opens the phone's installer, which asks the user whether to install it. Android rejects packages that
 * aren't signed with the same key as the installed app.
 */
export async function installPackage(url: string): Promise<void> {
  const installer = getNativePlugin<PhoneInstaller>('PhoneInstaller')
  if (!installer) throw new Error('The native project lacks PhoneInstaller')
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  // `downloadFile` is deprecated, but its successor, the package file-transfer, requests access to the whole storage on Android 10
  // and older, and fails if the user refuses.
  const { path } = await Filesystem.downloadFile({
    url,
    directory: Directory.Cache,
    path: 'tillmora.apk',
    connectTimeout: DOWNLOAD_TIMEOUT,
    readTimeout: DOWNLOAD_TIMEOUT,
  })
  await installer.open({ path })
}
