import { topPage, useIsCurrentPage } from '@/navigation'
import { toast, withSpinner } from '@/utils/feedback'
import { delay } from '@/utils/delay'

/**
 * Shows a success message for a moment and then leaves the page, unless the user has already left it:
 *   const leaveAfterSuccess = useLeaveAfterSuccess()
 *   await leaveAfterSuccess('提交成功', 1500, navigateBack)
 * Until the page closes, only the Back button works.
 */
export function useLeaveAfterSuccess() {
  const isCurrentPage = useIsCurrentPage()
  return async (text: string, pauseBeforeLeaving: number, leave: () => unknown): Promise<void> => {
    // Show the message for at least 1.5 seconds, even if the page closes earlier.
    toast(text, Math.max(pauseBeforeLeaving, 1500), 'success')
    // If the user has already left, let the page that is open now reload its data.
    if (!isCurrentPage()) return topPage()?.emit('show')
    await withSpinner(() => delay(pauseBeforeLeaving), '')
    if (isCurrentPage()) await leave()
  }
}
