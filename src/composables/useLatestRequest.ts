import { Cancelled } from '@/utils/cancelled'

/**
 * Discards the responses of outdated requests:
 *   const latest = useLatestRequest()
 *   price.value = (await latest(getPrice(grain.value))).data
 * If a newer request has started, the older one rejects with `Cancelled`, whatever its result. The app ignores that error.
 */
export function useLatestRequest() {
  let newest: unknown
  return async <Response>(request: Promise<Response>): Promise<Response> => {
    newest = request
    const [result] = await Promise.allSettled([request])
    if (newest !== request) throw new Cancelled()
    if (result.status === 'rejected') throw result.reason
    return result.value
  }
}
