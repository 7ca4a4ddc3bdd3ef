import { switchTab, useIsCurrentPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'

/**
 * Returns a function for requests of a person's own documents and phone number: `requestIfPerson(() => user.awaitUserInfo())`. If an
 * enterprise is signed in, it opens the tab 我的 instead of sending the request: the reply would contain the contact person's data.
 */
export function usePersonOnlyRequest() {
  const user = useUserStore()
  const isCurrentPage = useIsCurrentPage()
  return async <Response>(sendRequest: () => Promise<Response>): Promise<Response> => {
    if (!user.hasCrop) return sendRequest()
    if (isCurrentPage()) await switchTab('/pages/my/index')
    throw new Cancelled()
  }
}
