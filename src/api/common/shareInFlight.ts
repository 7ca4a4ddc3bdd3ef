import { getSessionToken } from '@/api/common/request'

/**
 * Callers that load the same data at the same time share one request. The result isn't cached: a later call loads again, and so does
 * a call for another account.
 */
export function shareInFlight<Arguments extends unknown[], Result>(load: (...values: Arguments) => Promise<Result>) {
  const inFlight = new Map<string, Promise<Result>>()
  return (...values: Arguments): Promise<Result> => {
    const key = JSON.stringify([getSessionToken(), ...values])
    const pending = inFlight.get(key)
    if (pending) return pending
    const promise = load(...values).finally(() => inFlight.delete(key))
    inFlight.set(key, promise)
    return promise
  }
}
