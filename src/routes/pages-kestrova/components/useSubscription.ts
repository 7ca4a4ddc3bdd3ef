import { getSubscribeDetailInfo } from '@/api/kestrova'
import { useLoad } from '@/composables/useLoad'
import { okRecord } from '@/utils/replies'
import { UserError } from '@/utils/userError'

/** Loads the price protection (subscription) that the user wants to lock, renew, exercise or settle. */
export function useSubscription(subscribeNo = '') {
  const {
    result: subscription,
    error,
    load,
  } = useLoad(async () => {
    if (!subscribeNo) throw new UserError('请先到“贸易合同详情”选择一笔申购')
    return okRecord(await getSubscribeDetailInfo({ subscribeNo }))
  })
  load()
  return { subscription, error, load }
}
