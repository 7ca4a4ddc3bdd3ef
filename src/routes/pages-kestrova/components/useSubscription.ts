import { getSubscribeDetailInfo } from '@/api/kestrova'
import { useLoad } from '@/composables/useLoad'
import { navigateBack, useIsOnTop } from '@/navigation'
import { toast } from '@/utils/feedback'
import { isOk, recordOf } from '@/utils/isOk'
import { pause } from '@/utils/pause'

/** The subscription that a page is about. Where the backend refuses it there is nothing to do here: the page says why, and closes. */
export function useSubscription(subscribeNo = '') {
  const isOnTop = useIsOnTop()
  const { result: subscription, error, load } = useLoad(async () => {
    const reply = await getSubscribeDetailInfo({ subscribeNo })
    if (!isOk(reply)) {
      toast(reply.message)
      await pause(2500)
      if (isOnTop()) await navigateBack()
    }
    return recordOf(reply)
  })
  load()
  return { subscription, error, load }
}
