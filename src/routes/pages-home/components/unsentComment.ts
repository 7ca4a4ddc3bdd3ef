// Stores a comment that the user has typed but not submitted. The storage key is the article's id. It must be a number, because the id
// comes from the page's address, where a link could name another key, such as the session's.
import { getStorage, removeStorage, setStorage } from '@/device/storage'

const isArticleId = (id: string) => /^\d+$/.test(id)

export function readUnsentComment(id: string): string {
  const text = isArticleId(id) ? getStorage(id) : ''
  // `getStorage` parses text that looks like JSON, so the comment "[666]" is returned as an array.
  return typeof text === 'string' ? text : JSON.stringify(text)
}

export function storeUnsentComment(id: string, text: string): void {
  if (!isArticleId(id)) return
  if (text) setStorage(id, text)
  else removeStorage(id)
}
