// Checks whether the user still wants a submission that they started earlier.
import { watch } from 'vue'
import { topPage } from '@/navigation'
import { Cancelled } from './cancelled'
import { delay } from './delay'
import { toast, UNTIL_NEXT_TAP } from './feedback'
import { monotonicNow } from './monotonicNow'

const TEN_MINUTES = 600_000

let lastTap = monotonicNow()

/** Called for taps that the page doesn't see, as in the native face check. */
export const recordTap = (): void => void (lastTap = monotonicNow())

// A tap on the spinner does nothing, so it confirms nothing either.
document.addEventListener('click', ({ target }) => (target as Element).closest('.spinner') || recordTap(), true)

/** Whether the last tap was more than ten minutes ago. Then the phone has slept, and must not submit what the user tapped hours ago. */
export const isLastTapOld = (): boolean => monotonicNow() - lastTap > TEN_MINUTES

/** In milliseconds. */
const MAX_DOUBLE_TAP_DURATION = 1000

/** Waits until a double tap has ended. Call it before a question that follows another one, because its buttons are in the same place. */
export async function awaitEndOfDoubleTap(): Promise<void> {
  const remainingTime = lastTap + MAX_DOUBLE_TAP_DURATION - monotonicNow()
  if (remainingTime > 0) await delay(remainingTime)
}

let closedDialogs = 0
/** Called when the user closes a dialog. It cancels the submissions that they confirmed in it, unless their requests were already sent. */
export const recordDialogClosed = (): void => void (closedDialogs += 1)

/** Returns a function that tells whether the user has closed a dialog since this call, and so withdrawn their confirmation. */
export function trackDialogClosing(): () => boolean {
  const countAtStart = closedDialogs
  return () => closedDialogs > countAtStart
}

/** Whether the submission that the user started last was never sent, because they left the page. */
export let isLastSubmissionUnsent = false
/** Tells the user that nothing was submitted, because they left the page before the request. */
export function sayUnsent(text: string): void {
  isLastSubmissionUnsent = true
  toast(text, UNTIL_NEXT_TAP)
}

/**
 * Called when the user starts a submission. If they leave the page before `stopWatching` is called, they read that nothing was submitted.
 * From then on `throwIfLeft` throws `Cancelled`, even if the user has returned to the page.
 */
export function cancelOnLeaving(text = '您已离开页面，这一次没有提交') {
  isLastSubmissionUnsent = false
  let hasLeft = false
  function cancel(): void {
    hasLeft = true
    sayUnsent(text)
  }
  const stopWatching = watch(topPage, cancel, { once: true, flush: 'sync' })
  function throwIfLeft(): void {
    if (hasLeft) throw new Cancelled()
  }
  return { throwIfLeft, stopWatching }
}
