import { getSessionToken } from '@/api/common/request'

/**
 * Who asks for the same while it is still under way gets the same answer. Afterwards it is asked for anew, and so it is
 * once somebody else is signed in.
 */
export function shareInFlight<Arguments extends unknown[], Result>(load: (...values: Arguments) => Promise<Result>) {
  const underWay = new Map<string, Promise<Result>>()
  return (...values: Arguments): Promise<Result> => {
    const key = JSON.stringify([getSessionToken(), ...values])
    const running = underWay.get(key)
    if (running) return running
    const started = load(...values).finally(() => underWay.delete(key))
    underWay.set(key, started)
    return started
  }
}
