// Stores a comment that the user has typed but not submitted. The storage key is the article's id from the page's query. Only numbers
// are accepted, because a manipulated link could contain the key of other stored data, such as the session.
import { getStorage, removeStorage, setStorage } from '@/device/storage'

const isArticleId = (id: string) => /^\d+$/.test(id)

export function readUnsentComment(id: string): string {
  const text = isArticleId(id) ? getStorage(id) : ''
  // `getStorage` parses JSON, so it returns the comment "[666]" as an array. Convert that back to text.
  return typeof text === 'string' ? text : JSON.stringify(text)
}

export function storeUnsentComment(id: string, text: string): void {
  if (!isArticleId(id)) return
  if (text) setStorage(id, text)
  else removeStorage(id)
}
