import { getSessionToken } from '@/api/common/request'

/** Callers with the same arguments and the same account share a request that is still running. The result isn't cached. */
export function shareInFlight<Arguments extends unknown[], Result>(load: (...values: Arguments) => Promise<Result>) {
  const runningRequests = new Map<string, Promise<Result>>()
  return (...values: Arguments): Promise<Result> => {
    const key = JSON.stringify([getSessionToken(), ...values])
    const runningRequest = runningRequests.get(key)
    if (runningRequest) return runningRequest
    const newRequest = load(...values).finally(() => runningRequests.delete(key))
    runningRequests.set(key, newRequest)
    return newRequest
  }
}
