import { topPage, usePage } from '@/navigation'

/**
 * Wraps the action of a button; call it in a component's setup. Taps are ignored while the action runs. Include `useLeaveAfterSuccess` in
 * the action, so that nothing can be submitted again while the page shows the success.
 *
 * If the user has left the page, the action doesn't start, and `onPageLeft` is called instead. That happens if the page calls the returned
 * function only after a request.
 */
export function clickOnce<Arguments extends unknown[]>(action: (...args: Arguments) => unknown, onPageLeft?: () => unknown) {
  const ownPage = usePage()
  /** Pages on which the action is running. A button that isn't part of a page works again as soon as the user opens another page. */
  const busyPages = new Set<unknown>()
  return async (...args: Arguments): Promise<void> => {
    const page = ownPage ?? topPage()
    if (busyPages.has(page)) return
    if (page !== topPage()) return void onPageLeft?.()
    busyPages.add(page)
    try {
      await action(...args)
    } finally {
      busyPages.delete(page)
    }
  }
}
