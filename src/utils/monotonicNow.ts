let lastOffset = Date.now() - performance.now()
let correction = 0

/**
 * Returns the time in milliseconds, for measuring durations. Like `Date.now()` it counts while the phone sleeps, but it doesn't jump back
 * when the user sets the clock back; otherwise a countdown of seconds could last for hours.
 */
export function monotonicNow(): number {
  const offset = Date.now() - performance.now()
  // Ignore differences of less than a second, because the phone itself corrects its clock by such amounts.
  if (offset < lastOffset - 1000) correction += lastOffset - offset
  lastOffset = offset
  return Date.now() + correction
}
