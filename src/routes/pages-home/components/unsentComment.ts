// What a reader has typed about an article and not sent yet. It is kept under the article's number; a route could name
// any other key, the session's too.
import { getStorage, removeStorage, setStorage } from '@/device/storage'

const isNumber = (id: string) => /^\d+$/.test(id)

export function readUnsent(id: string): string {
  const text = isNumber(id) ? getStorage(id) : ''
  // Storage takes "[赞]" for a text and "[666]" for a list.
  return typeof text === 'string' ? text : JSON.stringify(text)
}

export function keepUnsent(id: string, text: string): void {
  if (!isNumber(id)) return
  if (text) setStorage(id, text)
  else removeStorage(id)
}
