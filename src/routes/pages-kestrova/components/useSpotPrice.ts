/*
 * Keeps a price and its id together: a successful fetch sets both and clearing empties both. The
 * subscription comes in as a getter that is read at each fetch, so one that finishes loading later
 * is still used.
 */
import { ref } from 'vue'
import { getSpotPrice } from '@/api/kestrova'
import type { SpotPricePurpose, SubscribeDetail } from '@/api/kestrova'
import { clickOnce } from '@/utils/clickOnce'
import { toast, withSpinner } from '@/utils/feedback'
import { okData } from '@/utils/replies'

/** Fetches the day's spot price. If there is none yet, the backend asks an adviser to enter it. */
export function useSpotPrice(businessType: SpotPricePurpose, subscription: () => SubscribeDetail | undefined) {
  const spotPrice = ref<number>()
  const spotId = ref('')

  const getCurrentPrice = clickOnce(async () => {
    const { subscribeId: businessId, mode, tradeContractId } = subscription() ?? {}
    const currentPrice = okData(await withSpinner(() => getSpotPrice({ businessId, businessType, mode, tradeContractId })))
    // A missing price, or the number 0, ends here before either ref is written, so an earlier
    // price stays until `clearPrice` runs.
    if (!currentPrice?.price) return toast('已通知业务顾问维护【当期现货价格】')
    spotPrice.value = Number(currentPrice.price)
    spotId.value = currentPrice.id ?? ''
  })

  function clearPrice(): void {
    spotPrice.value = undefined
    spotId.value = ''
  }

  return { spotPrice, spotId, getCurrentPrice, clearPrice }
}
