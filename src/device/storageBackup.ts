// A phone that runs short of room may empty the storage of web pages, and with it the session. What the shell keeps stays,
// and stays out of backups: a session belongs to the phone on which it began.
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'

const file = { path: 'storage.json', directory: Directory.LibraryNoCloud, encoding: Encoding.UTF8 }

let copying: Promise<unknown> = Promise.resolve()

/** One copy after the other, so that the newest is the one that stays. */
export function backUpStorage(): Promise<unknown> {
  const copy = () => Filesystem.writeFile({ ...file, data: JSON.stringify(localStorage), recursive: true })
  return (copying = copying.then(copy, copy))
}

export async function restoreStorage(): Promise<void> {
  const { data } = await Filesystem.readFile(file)
  for (const [name, text] of Object.entries<string>(JSON.parse(String(data)))) localStorage.setItem(name, text)
}
