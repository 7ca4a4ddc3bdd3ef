// Coupons for farm inputs: which loads have earned one, and claiming it.
import { computed } from 'vue'
import { existCoupon, particActive, queryCouponList } from '@/api/sellInfo'
import type { CouponClaim } from '@/api/sellInfo'
import { useCommitment } from '@/composables/useCommitment'
import { useLoad } from '@/composables/useLoad'
import { useSellInfoStore } from '@/store/sellInfo.store'
import { div, mul } from '@/utils/decimal'
import { toast } from '@/utils/feedback'
import { readMoment } from '@/utils/format'
import { listToShow, okList } from '@/utils/replies'
import { findCampaign, findCouponState } from './saleRecords'
import type { ListedSale } from './saleRecords'

export function useCoupons() {
  const store = useSellInfoStore()
  const { result: ownCoupons, load: loadOwnCoupons } = useLoad(async () => listToShow(await existCoupon()))
  const load = () => Promise.all([store.getActivity(), store.getCoupon(), loadOwnCoupons()])

  const runningCampaigns = computed(() => store.activityList.filter(({ endTime }) => endTime && readMoment(endTime).getTime() > Date.now()))
  const getCouponState = (sale: ListedSale) => (store.couponList ? findCouponState(sale, runningCampaigns.value, store.couponList) : 'none')

  const submitClaim = useCommitment({
    key: 'takeCoupon',
    action: '领取',
    resultPageTitle: '回粮优惠券',
    subjectId: ({ code }) => code,
    send: (claim: CouponClaim) => particActive(claim),
    findResult: async ({ code }) => okList(await queryCouponList()).some((coupon) => coupon.code === code),
    onSuccess: (_, { discount }) => toast(`您已成功领取回粮优惠券${div(discount, 100)}元，请在回粮加磅权益券中进行查看！`, 2000, 'success'),
    refresh: () => Promise.all([store.getCoupon(), loadOwnCoupons()]),
  })

  /** Claims the coupon for a load. The discount is a number of fen (0.01 yuan) for each tonne. */
  async function claim(sale: ListedSale): Promise<void> {
    const campaign = findCampaign(sale, runningCampaigns.value)
    if (!campaign) return
    const { id, name, startTime, endTime, conditionRule, discountRule, descri = '', promTargetType, details } = campaign
    await submitClaim({
      campaignId: id,
      campaignName: name,
      code: sale.code,
      coupon: conditionRule.grainreduce,
      fullDecrement: discountRule.man,
      discount: mul(Math.round(div(sale.weightJz ?? 0, 1000)), conditionRule.grainreduce),
      descri,
      promotionTargetType: promTargetType,
      startDate: startTime,
      endDate: endTime,
      featIdList: details.filter(({ itemId }) => itemId),
    })
  }

  return { load, hasCoupons: computed(() => !!ownCoupons.value?.length), getCouponState, claim }
}
