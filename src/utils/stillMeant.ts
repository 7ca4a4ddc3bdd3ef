// Whether somebody still means what the app is about to do for them.
import { monotonicNow } from './monotonicNow'

/** Nothing runs so seldom in an app that is awake, in milliseconds. */
const ASLEEP = 180_000

let seenAt = monotonicNow()
let slept = false

/** Called while the app is awake. */
export function look(): void {
  const now = monotonicNow()
  if (now - seenAt > ASLEEP) slept = true
  seenAt = now
}
setInterval(look, 10_000)

/** For what is tapped where the page doesn't see it, as in the face check of the phone. */
export function noteTap(): void {
  look()
  slept = false
}

// What lands on the loading mark does nothing, and means nothing.
document.addEventListener('click', ({ target }) => (target as Element).closest('.loading-mark') || noteTap(), true)

/**
 * Whether the phone has slept since the last tap: then it goes on by itself with what was meant hours ago. One that is awake may,
 * however slow its network is.
 */
export function hasSlept(): boolean {
  look()
  return slept
}

let timesTakenBack = 0
/** Somebody has closed a question while their yes was still being carried out. */
export const takeBack = (): void => void (timesTakenBack += 1)

/** For what begins now: tells later whether it was taken back since. What is begun after that isn't. */
export function watchYes(): () => boolean {
  const before = timesTakenBack
  return () => timesTakenBack > before
}
