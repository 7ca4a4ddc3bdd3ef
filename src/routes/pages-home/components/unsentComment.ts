// What a reader has typed about an article and not sent yet. It is kept under the article's number; a route could name
// any other key, the session's too.
import { getStorage, removeStorage, setStorage } from '@/device/storage'

const isNumber = (id: string) => /^\d+$/.test(id)

export const readUnsent = (id: string): string => (isNumber(id) ? String(getStorage(id)) : '')

export function keepUnsent(id: string, text: string): void {
  if (!isNumber(id)) return
  if (text) setStorage(id, text)
  else removeStorage(id)
}
