// Checks whether the user still wants a submission that they started earlier.
import { ref, watch } from 'vue'
import { topPage } from '@/navigation'
import { Cancelled } from './cancelled'
import { toast, toastForLeftPage, UNTIL_NEXT_TAP } from './feedback'
import { monotonicNow } from './monotonicNow'
import { UserError } from './userError'

const TEN_MINUTES = 600_000

let lastTap = monotonicNow()
/** Called for taps that the page doesn't see, as in the native face check. */
export const recordTap = (): void => void (lastTap = monotonicNow())

document.addEventListener(
  'click',
  ({ target }) => {
    // A tap on the spinner does nothing, so it confirms nothing either.
    if (!(target as Element).closest('.spinner')) recordTap()
  },
  true,
)

const closedDialogs = ref(0)
/** Called when the user closes a dialog or sheet. Cancels the submission that they started there, unless its request was already sent. */
export const recordDialogClosed = (): void => void (closedDialogs.value += 1)

/** Returns a function that tells whether the user has closed a dialog since this call. */
export function trackDialogClosing(): () => boolean {
  const countAtStart = closedDialogs.value
  return () => closedDialogs.value > countAtStart
}

/** Shows a toast that nothing was submitted, because the user has left the page. */
export const reportLeaving = (action: string): void => toastForLeftPage(`您已离开页面，这一次没有${action}`)

/**
 * Tracks whether the user still wants the action that they have just started. The action is cancelled if the user leaves the page or closes
 * the dialog, even if they return. It is also cancelled if their last tap was over ten minutes ago: the phone has been asleep, and must not
 * submit what the user tapped hours ago.
 *
 * `action` is the name of the action in the toast about the cancellation, such as "预约". Without it, leaving the page shows no toast.
 */
export function trackIntent(action?: string) {
  let isWithdrawn = false
  let rejectWaiting!: (reason: Cancelled) => void
  const withdrawal = new Promise<never>((_, reject) => (rejectWaiting = reject))
  withdrawal.catch(() => {})

  function withdraw([page]: unknown[], [previousPage]: unknown[]): void {
    isWithdrawn = true
    if (action && page !== previousPage) reportLeaving(action)
    else if (action) toast(`您已返回，这一次没有${action}`, UNTIL_NEXT_TAP)
    rejectWaiting(new Cancelled())
  }
  /** Stops the tracking. Leaving the page no longer cancels the action. */
  const end = watch([topPage, closedDialogs], withdraw, { once: true, flush: 'sync' })

  /** Throws if the action was cancelled. */
  function require(): void {
    if (isWithdrawn) throw new Cancelled()
    if (monotonicNow() - lastTap > TEN_MINUTES) throw new UserError(`等的时间太长，这一次没有${action ?? '提交'}，请再试一次`)
  }

  /**
   * Runs a task that must end before the request, such as an upload. If the action is cancelled, the returned promise rejects immediately,
   * while the task itself continues in the background.
   */
  async function run<Result>(task: () => Result | Promise<Result>): Promise<Result> {
    require()
    const result = await Promise.race([withdrawal, task()])
    require()
    return result
  }

  return { require, run, end }
}
export type Intent = ReturnType<typeof trackIntent>
