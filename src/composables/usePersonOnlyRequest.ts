import { switchTab, useIsOnTop } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'

/**
 * Sends a request for a person's own documents or phone number:
 *   const requestIfPerson = usePersonOnlyRequest()
 *   const { result } = useLoad(() => requestIfPerson(() => user.awaitUserInfo()))
 * If an enterprise is signed in, the reply would contain its contact's data. So it opens the tab 我的 instead of sending the request.
 */
export function usePersonOnlyRequest() {
  const user = useUserStore()
  const isOnTop = useIsOnTop()
  return async <Response>(sendRequest: () => Promise<Response>): Promise<Response> => {
    if (!user.hasCrop) return sendRequest()
    if (isOnTop()) await switchTab('/pages/my/index')
    throw new Cancelled()
  }
}
