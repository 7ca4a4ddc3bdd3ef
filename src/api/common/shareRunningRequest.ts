import { getSessionToken } from '@/api/common/request'

/** While a request is running, further calls with the same arguments and account get its result. Later calls send a new request. */
export function shareRunningRequest<Arguments extends unknown[], Result>(load: (...values: Arguments) => Promise<Result>) {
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
