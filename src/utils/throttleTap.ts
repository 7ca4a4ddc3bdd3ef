/** Lets one tap through and ignores those that follow within the time, for actions that lead to another page. */
export function throttleTap<Arguments extends unknown[]>(action: (...values: Arguments) => unknown, milliseconds = 1000) {
  let last = -Infinity
  return (...values: Arguments): void => {
    const now = performance.now()
    if (now - last < milliseconds) return
    last = now
    action(...values)
  }
}
