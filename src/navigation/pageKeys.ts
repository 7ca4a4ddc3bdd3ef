// The keys of the open pages. They identify a page also in the browser's history and in its session storage.
import { clearStoredValues } from './pageValues'

/** Part of every page's key. It differs each time the app starts, so that keys from an earlier start don't match. */
const runId = Date.now().toString(36)
let pageCount = 0
/** The number of the first page that the current account opened. Pages with a lower number belong to a previous account. */
let firstPageOfAccount = 0

export const createPageKey = (): string => `${runId}-${++pageCount}`

/**
 * Prevents the browser's forward button from opening pages that were opened until now: their values may belong to the previous
 * account.
 */
export function forgetClosedPages(): void {
  firstPageOfAccount = pageCount + 1
  clearStoredValues()
}

export function belongsToPreviousAccount(pageKey = ''): boolean {
  const [pageRunId, number] = pageKey.split('-')
  return pageRunId === runId && Number(number) < firstPageOfAccount
}
