import { defineStore } from 'pinia'
import { getGrainInfoList, queryActiveList, queryCouponList } from '@/api/sellInfo'
import type { Coupon, CouponCampaign, SaleStep } from '@/api/sellInfo'
import { ignoreFailure } from '@/utils/cancelled'
import { commonFunc } from '@/utils/format'
import { optionalList, recordOrNull, okList } from '@/utils/replies'
import { onResetAccount } from './resetAccount'

const formatAmount = (value?: number) => commonFunc.formatMoney(value || 0)

/** The seller's sales of a season, and the coupons earned with them. */
export const useSellInfoStore = defineStore('sellInfoStore', {
  state: () => ({
    /** The open tab of the sale pages. */
    sellInfoTabState: 0,
    contractcode: '',
    grainSellDetail: { stepState: [] as SaleStep[], activeStep: 0 },
    /** The seller's sales totals, formatted for display. */
    sellSummary: { totalSettlement: '0', batchCode: '', totalWeight: '0', totalPayment: '0' },
    seasonId: '',
    /** The seller's coupons; undefined until they are loaded. A seller who has a coupon is offered no other. */
    couponList: undefined as Coupon[] | undefined,
    activityList: [] as CouponCampaign[],
    /** When the coupons were last loaded, in milliseconds. */
    key: Date.now(),
  }),
  actions: {
    /** Loads the sales totals of a season, by default of the season that was chosen last. Null means all seasons. */
    async getSellSummary(season?: string | null) {
      if (season) this.seasonId = season
      const seasonId = season === undefined ? this.seasonId : season
      const data = recordOrNull(await getGrainInfoList({ contractcode: this.contractcode, seasonId }))
      this.sellSummary = {
        totalSettlement: formatAmount(data?.totalSettlement),
        totalPayment: formatAmount(data?.totalPayment),
        totalWeight: formatAmount(data?.totalWeight),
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
