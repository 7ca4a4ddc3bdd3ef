import { topPage, useIsOnTop } from '@/navigation'
import { toast, withSpinner } from '@/utils/feedback'
import { delay } from '@/utils/delay'

/**
 * Shows a success for a moment and then leaves the page, unless the user has done so meanwhile:
 *   const leaveAfterSuccess = useLeaveAfterSuccess()
 *   await leaveAfterSuccess('提交成功', 1500, navigateBack)
 * Nothing on it can be tapped meanwhile but the way back.
 */
export function useLeaveAfterSuccess() {
  const isOnTop = useIsOnTop()
  return async (text: string, milliseconds: number, leave: () => unknown): Promise<void> => {
    // The text may be read to its end on the page below.
    toast(text, Math.max(milliseconds, 1500), 'success')
    // Who has left already sees it where they are now.
    if (!isOnTop()) return topPage()?.emit('show')
    await withSpinner(() => delay(milliseconds), '')
    if (isOnTop()) await leave()
  }
}
