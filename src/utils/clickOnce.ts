import { topPage, usePage } from '@/navigation'

/**
 * An action behind a button, made while the page is set up. It ignores further taps until it is done, and every tap
 * that still arrives when it has left its page, for instance from a pop-up that is closing.
 * Where a success is shown for a moment before the page closes (`useLeaveAfter`), that moment belongs to the action.
 */
export function clickOnce<Arguments extends unknown[]>(action: (...values: Arguments) => unknown) {
  const page = usePage()
  let busy = false
  return async (...values: Arguments): Promise<void> => {
    if (busy || (page && page !== topPage())) return
    busy = true
    try {
      await action(...values)
    } finally {
      busy = false
    }
  }
}
