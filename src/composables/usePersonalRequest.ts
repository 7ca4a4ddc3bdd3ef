import { switchTab, useIsOnTop } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'

/**
 * For requests of a person's own documents and phone number: `const forPerson = usePersonalRequest()`, then `useLoad(() => forPerson(…))`.
 * If an enterprise is signed in, it sends no request, because that would return its contact's data, and opens the tab 我的 instead.
 */
export function usePersonalRequest() {
  const user = useUserStore()
  const isOnTop = useIsOnTop()
  return async <Response>(sendRequest: () => Promise<Response>): Promise<Response> => {
    if (!user.hasCrop) return sendRequest()
    if (isOnTop()) await switchTab('/pages/my/index')
    throw new Cancelled()
  }
}
