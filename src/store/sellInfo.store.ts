import { defineStore } from 'pinia'
import { getGrainInfoList, queryActiveList, queryCouponList } from '@/api/sellInfo'
import type { Coupon, CouponCampaign, SaleStep } from '@/api/sellInfo'
import { ignoreFailure } from '@/utils/cancelled'
import { commonFunc } from '@/utils/format'
import { optionalList, recordOrNull, okList } from '@/utils/replies'
import { onResetAccount } from './resetAccount'

const figure = (value?: number) => commonFunc.formatMoney(value || 0)

/** What the seller has sold in a season, and the coupons that this has earned. */
export const useSellInfoStore = defineStore('sellInfoStore', {
  state: () => ({
    /** The tab of the sale pages. */
    sellInfoTabState: 0,
    contractcode: '',
    grainSellDetail: { stepState: [] as SaleStep[], activeStep: 0 },
    /** Ready to be shown. */
    sellSummary: { totalSettlement: '0', batchCode: '', totalWeight: '0', totalPayment: '0' },
    seasonId: '',
    /** Unknown while nobody has told them: whoever has taken a coupon is offered none. */
    couponList: undefined as Coupon[] | undefined,
    activityList: [] as CouponCampaign[],
    /** When the coupons were last loaded. */
    key: Date.now(),
  }),
  actions: {
    /** Without a season for the one chosen last; null stands for all. */
    async getSellSummary(season?: string | null) {
      if (season) this.seasonId = season
      const seasonId = season === undefined ? this.seasonId : season
      const data = recordOrNull(await getGrainInfoList({ contractcode: this.contractcode, seasonId }))
      this.sellSummary = {
        totalSettlement: figure(data?.totalSettlement),
        totalPayment: figure(data?.totalPayment),
        totalWeight: figure(data?.totalWeight),
        batchCode: data?.batchCode || '暂无产季信息',
      }
    },

    async getActivity() {
      this.activityList = await optionalList(queryActiveList())
    },

    async getCoupon() {
      this.couponList = await queryCouponList().then(okList).catch(ignoreFailure)
      this.key = Date.now()
    },
  },
})

onResetAccount(() => useSellInfoStore().$reset())
