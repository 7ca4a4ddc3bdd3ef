// A phone with little free space may delete localStorage, and with it the session. So a copy is stored as a file of the app. Cloud
// backups exclude this file, because a session belongs to one phone.
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'

const backupFile = { path: 'storage.json', directory: Directory.LibraryNoCloud, encoding: Encoding.UTF8 }

let lastBackup: Promise<unknown> = Promise.resolve()

/** Waits for the previous backup, so that an older one can't overwrite a newer one. */
export function backUpStorage(): Promise<unknown> {
  const write = () => Filesystem.writeFile({ ...backupFile, data: JSON.stringify(localStorage), recursive: true })
  return (lastBackup = lastBackup.then(write, write))
}

export async function restoreStorage(): Promise<void> {
  const { data } = await Filesystem.readFile(backupFile)
  for (const [key, text] of Object.entries<string>(JSON.parse(String(data)))) localStorage.setItem(key, text)
}
