// A phone with little free space may delete localStorage, and with it the session. So a copy is stored as a file of the app. The file is
// excluded from cloud backups, because a session belongs to one phone.
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'

const file = { path: 'storage.json', directory: Directory.LibraryNoCloud, encoding: Encoding.UTF8 }

let lastBackup: Promise<unknown> = Promise.resolve()

/** Writes one backup after the other, so that the newest one is the last. */
export function backUpStorage(): Promise<unknown> {
  const write = () => Filesystem.writeFile({ ...file, data: JSON.stringify(localStorage), recursive: true })
  return (lastBackup = lastBackup.then(write, write))
}

export async function restoreStorage(): Promise<void> {
  const { data } = await Filesystem.readFile(file)
  for (const [key, text] of Object.entries<string>(JSON.parse(String(data)))) localStorage.setItem(key, text)
}
