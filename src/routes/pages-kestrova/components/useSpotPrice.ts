import { ref } from 'vue'
import { getSpotPrice } from '@/api/kestrova'
import type { SpotBusiness, SubscribeDetail } from '@/api/kestrova'
import { clickOnce } from '@/utils/clickOnce'
import { toast, withSpinner } from '@/utils/feedback'
import { okData } from '@/utils/replies'

/** The spot price of the day. While there is none the question makes an adviser put it in. */
export function useSpotPrice(businessType: SpotBusiness, subscription: () => SubscribeDetail | undefined) {
  const spotPrice = ref<number>()
  const spotId = ref('')

  const getCurrentPrice = clickOnce(async () => {
    const { subscribeId: businessId, mode, tradeContractId } = subscription() ?? {}
    const found = okData(await withSpinner(() => getSpotPrice({ businessId, businessType, mode, tradeContractId })))
    if (!found?.price) return toast('已通知业务顾问维护【当期现货价格】')
    spotPrice.value = Number(found.price)
    spotId.value = found.id ?? ''
  })

  return { spotPrice, spotId, getCurrentPrice }
}
