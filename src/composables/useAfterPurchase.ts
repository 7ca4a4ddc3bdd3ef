import { navigateBack, redirectTo, stack, useIsOnTop } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'
import { toast } from '@/utils/feedback'

/** Shows what was bought. Whoever has left the page meanwhile is told, so that it isn't bought again. */
export function useAfterPurchase() {
  const isOnTop = useIsOnTop()
  return async (route: PageRoute, query: PageQuery): Promise<void> => {
    if (isOnTop()) await redirectTo(route, query)
    else toast('已申购成功，请到“我要卖粮”签署合同', 4000, 'success')
  }
}

/** After a purchase whose answer was lost: to the list where it stands if it was made, as a rule the page below. */
export function useBoughtList() {
  const isOnTop = useIsOnTop()
  return (route: PageRoute, query: PageQuery): void => {
    if (!isOnTop()) return
    if (stack.at(-2)?.route === route) navigateBack()
    else redirectTo(route, query)
  }
}
