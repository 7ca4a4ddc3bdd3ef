import { switchTab, useIsOnTop } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'

/**
 * For a person's own papers and phone number: `const forPerson = usePersonal()`, then `useLoad(() => forPerson(…))`. Whoever acts
 * for an enterprise neither sees nor changes its contact's, and is led to what an enterprise has.
 */
export function usePersonalRequest() {
  const user = useUserStore()
  const isOnTop = useIsOnTop()
  return async <Answer>(ask: () => Promise<Answer>): Promise<Answer> => {
    if (!user.hasCrop) return ask()
    if (isOnTop()) await switchTab('/pages/my/index')
    throw new Cancelled()
  }
}
