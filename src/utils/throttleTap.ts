import { onShow } from '@/navigation'

/**
 * Wraps an action that opens another page: further taps within this time are ignored. When the user returns to the page, the next tap
 * counts at once. Call it in a component's setup.
 */
export function throttleTap<Arguments extends unknown[]>(action: (...args: Arguments) => unknown, milliseconds = 1000) {
  let lastTap = -Infinity
  onShow(() => (lastTap = -Infinity))
  return (...args: Arguments): void => {
    const now = performance.now()
    if (now - lastTap < milliseconds) return
    lastTap = now
    action(...args)
  }
}
