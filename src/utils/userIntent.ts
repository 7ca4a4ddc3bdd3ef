// Checks whether the user still wants a submission that they started earlier.
import { watch } from 'vue'
import { topPage } from '@/navigation'
import { Cancelled } from './cancelled'
import { delay } from './delay'
import { toast, UNTIL_NEXT_TAP } from './feedback'
import { monotonicNow } from './monotonicNow'

const TEN_MINUTES = 600_000

let lastTap = monotonicNow()
/** Also counts taps on the spinner. */
let lastTouch = lastTap

/** Called for taps that the page doesn't see, as in the native face check. */
export const recordTap = (): void => void (lastTap = lastTouch = monotonicNow())

function handleClick({ target }: Event): void {
  lastTouch = monotonicNow()
  // A tap on the spinner does nothing, so it confirms nothing either.
  if (!(target as Element).closest('.spinner')) recordTap()
}
document.addEventListener('click', handleClick, true)

/** Whether the last tap was more than ten minutes ago. Then the phone has slept, and must not submit what the user tapped hours ago. */
export const isLastTapOld = (): boolean => monotonicNow() - lastTap > TEN_MINUTES

/** Waits until the user hasn't tapped for a second. Call it before a question that may appear where they are still tapping. */
export async function awaitTapPause(): Promise<void> {
  for (;;) {
    const remainingTime = lastTouch + 1000 - monotonicNow()
    if (remainingTime <= 0) return
    await delay(remainingTime)
  }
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
