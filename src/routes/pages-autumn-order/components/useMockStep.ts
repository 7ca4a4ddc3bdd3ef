import { redirectTo, useIsOnTop } from '@/navigation'
import { toast } from '@/utils/feedback'

/** After a step of a simulated order has succeeded: the game's home shows what has become of it. */
export function useMockStep() {
  const isOnTop = useIsOnTop()
  return async (text: string): Promise<void> => {
    toast(text, 2500, 'success')
    if (isOnTop()) await redirectTo('/pages-autumn-order/mock-order/index')
  }
}
