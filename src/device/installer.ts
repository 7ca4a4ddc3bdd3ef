// A newer package of the app on an Android phone.
import { nativePlugin } from './platform'

/** Our own part of the native project. */
interface PhoneInstaller {
  open(options: { path?: string }): Promise<void>
}

const PATIENCE = 30_000

/** The phone installs a package if it comes from the maker of the present one; the user is asked there. */
export async function installPackage(url: string): Promise<void> {
  const installer = nativePlugin<PhoneInstaller>('PhoneInstaller')
  if (!installer) throw new Error('The native project lacks PhoneInstaller')
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  // Its successor, the package file-transfer, asks for the whole storage on Android 10 and older, and fails after a refusal.
  const { path } = await Filesystem.downloadFile({
    url,
    directory: Directory.Cache,
    path: 'tillmora.apk',
    connectTimeout: PATIENCE,
    readTimeout: PATIENCE,
  })
  await installer.open({ path })
}
