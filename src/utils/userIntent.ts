// Checks whether the user still wants a submission that they started earlier.
import { monotonicNow } from './monotonicNow'

const TEN_MINUTES = 600_000

let lastTap = monotonicNow()

/** Called for taps that the page doesn't see, as in the native face check. */
export const recordTap = (): void => void (lastTap = monotonicNow())

// A tap on the spinner does nothing, so it confirms nothing either.
document.addEventListener('click', ({ target }) => (target as Element).closest('.spinner') || recordTap(), true)

/** Whether the last tap was more than ten minutes ago. Then the phone has slept, and must not submit what the user tapped hours ago. */
export const isLastTapOld = (): boolean => monotonicNow() - lastTap > TEN_MINUTES

let closedDialogs = 0
/** Called when the user closes a dialog while their confirmation is still being carried out. */
export const recordDialogClosed = (): void => void (closedDialogs += 1)

/** Returns a function that tells whether the user has closed a dialog since this call, and so withdrawn their confirmation. */
export function trackDialogClosing(): () => boolean {
  const countAtStart = closedDialogs
  return () => closedDialogs > countAtStart
}
