import { Cancelled } from '@/utils/cancelled'

/**
 * Only the answer to the newest question counts:
 *   const latest = useLatest()
 *   price.value = (await latest(getPrice(grain.value))).data
 * What an older question brings, or why it failed, is dropped: it ends with `Cancelled`, which nobody has to catch.
 */
export function useLatestRequest() {
  let newest: unknown
  return async <Answer>(question: Promise<Answer>): Promise<Answer> => {
    newest = question
    const [end] = await Promise.allSettled([question])
    if (newest !== question) throw new Cancelled()
    if (end.status === 'rejected') throw end.reason
    return end.value
  }
}
