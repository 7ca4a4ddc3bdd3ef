let ahead = Date.now() - performance.now()
let setBack = 0

/**
 * The phone's clock, for what ends after a while. It goes on while the phone sleeps, and when somebody sets it back the
 * seconds that are left don't become hours.
 */
export function monotonicNow(): number {
  const now = Date.now() - performance.now()
  // Less than a second is the phone itself putting its clock right.
  if (now < ahead - 1000) setBack += ahead - now
  ahead = now
  return Date.now() + setBack
}
