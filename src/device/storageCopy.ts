// A phone that runs short of room may empty the storage of web pages, and with it the session. What the shell keeps stays.
import { Preferences } from '@capacitor/preferences'

const key = 'storage'

export const copyStorage = () => Preferences.set({ key, value: JSON.stringify(localStorage) })

export async function restoreStorage(): Promise<void> {
  const { value } = await Preferences.get({ key })
  for (const [name, text] of Object.entries<string>(JSON.parse(value ?? '{}'))) localStorage.setItem(name, text)
}
