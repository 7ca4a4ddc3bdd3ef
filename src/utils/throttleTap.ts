import { onShow } from '@/navigation'

/**
 * Lets one tap through and ignores those that follow within the time, for actions that lead to another page. Made while the
 * page is set up: whoever is back already may go on at once.
 */
export function throttleTap<Arguments extends unknown[]>(action: (...values: Arguments) => unknown, milliseconds = 1000) {
  let last = -Infinity
  onShow(() => (last = -Infinity))
  return (...values: Arguments): void => {
    const now = performance.now()
    if (now - last < milliseconds) return
    last = now
    action(...values)
  }
}
