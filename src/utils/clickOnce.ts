import { topPage, usePage } from '@/navigation'

/**
 * Wraps the action of a button; call it in a component's setup. Taps are ignored while the action runs, and while another page covers
 * the button's page, because a popup that is closing can still receive taps. Include `useLeaveAfterSuccess` in the action, so that
 * nothing can be submitted again while the page shows the success.
 */
export function clickOnce<Arguments extends unknown[]>(action: (...args: Arguments) => unknown) {
  const ownPage = usePage()
  /** Pages on which the action is running. A button that isn't part of a page works again as soon as the user opens another page. */
  const busyPages = new Set<unknown>()
  return async (...args: Arguments): Promise<void> => {
    const currentPage = topPage()
    if (busyPages.has(currentPage) || (ownPage && ownPage !== currentPage)) return
    busyPages.add(currentPage)
    try {
      await action(...args)
    } finally {
      busyPages.delete(currentPage)
    }
  }
}
