// Installs a newer version of the app on an Android phone.
import { nativePlugin } from './platform'

/** This plug-in is part of the app's native project. */
interface PhoneInstaller {
  open(options: { path?: string }): Promise<void>
}

/** In milliseconds. */
const TIMEOUT = 30_000

/**
 * Downloads a package and opens the phone's installer, which asks the user. It only accepts packages with the signature of the
 * installed app.
 */
export async function installPackage(url: string): Promise<void> {
  const installer = nativePlugin<PhoneInstaller>('PhoneInstaller')
  if (!installer) throw new Error('The native project lacks PhoneInstaller')
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  // Don't use the successor of `downloadFile`, the package file-transfer: it requests access to the whole storage on Android 10 and
  // older, and fails if the user refuses.
  const { path } = await Filesystem.downloadFile({
    url,
    directory: Directory.Cache,
    path: 'tillmora.apk',
    connectTimeout: TIMEOUT,
    readTimeout: TIMEOUT,
  })
  await installer.open({ path })
}
