import { getSubscribeDetailInfo } from '@/api/kestrova'
import { useLoad } from '@/composables/useLoad'
import { recordToShow } from '@/utils/isOk'
import { UserError } from '@/utils/userError'

/** The subscription that a page is about. */
export function useSubscription(subscribeNo = '') {
  const {
    result: subscription,
    error,
    load,
  } = useLoad(async () => {
    if (!subscribeNo) throw new UserError('请先到“贸易合同详情”选择一笔申购')
    return recordToShow(await getSubscribeDetailInfo({ subscribeNo }))
  })
  load()
  return { subscription, error, load }
}
