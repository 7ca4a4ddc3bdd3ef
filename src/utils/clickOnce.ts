import { topPage, usePage } from '@/navigation'

/**
 * An action behind a button, made while the page is set up. It ignores further taps until it is done, and every tap
 * that still arrives when it has left its page, for instance from a pop-up that is closing.
 * Where a success is shown for a moment before the page closes (`useLeaveAfterSuccess`), that moment belongs to the action.
 */
export function clickOnce<Arguments extends unknown[]>(action: (...values: Arguments) => unknown) {
  const page = usePage()
  /** Each page waits for its own: whoever has left one while the action takes long can tap on the next. */
  const busy = new Set<unknown>()
  return async (...values: Arguments): Promise<void> => {
    const here = topPage()
    if (busy.has(here) || (page && page !== here)) return
    busy.add(here)
    try {
      await action(...values)
    } finally {
      busy.delete(here)
    }
  }
}
