import { defineStore } from 'pinia'
import type { Reply } from '@/api/common/request'
import { queryInfoByPage } from '@/api/home'
import type { Article } from '@/api/home'
import { getBankUnit, getFarmerGrainReturn, getFarmOrderUnit, getShopOrderUnit, getTransUnit } from '@/api/sellInfo'
import { add } from '@/utils/decimal'
import { ColumnType, TerminalType } from '@/utils/enums'
import { onResetAccount } from './resetAccount'
import { useSellInfoStore } from './sellInfo.store'
import { useUserStore } from './user.store'

/** The seller's business at a glance, besides what was sold. */
const nothingYet = {
  /** Bookings on their way. */
  inTrains: 0,
  signedArea: 0,
  performanceYield: 0,
  shopOrderTotal: 0,
  shopOrderPendingCount: 0,
  payableCost: 0,
  quantity: 0,
  /** Tonnes that may still be returned. */
  remainingTonnage: 0,
}
type Summary = typeof nothingYet

const WAITING_FOR_BUYER = 20

/** What arrived; a figure whose call failed stays as it was. */
const dataOf = <T>(answer: PromiseSettledResult<Reply<T>>) => (answer.status === 'fulfilled' ? answer.value.data : undefined)

export const useServiceStore = defineStore('serviceStore', {
  state: () => ({
    hotFunc: [] as Article[],
    figures: { ...nothingYet },
  }),
  getters: {
    dealData({ figures }) {
      const { totalSettlement, totalPayment } = useSellInfoStore().sellSummary
      return { totalSettlement, totalPayment, ...figures }
    },
  },
  actions: {
    setSummary(figures: Partial<Summary> = {}) {
      this.figures = { ...this.figures, ...figures }
    },

    async initService() {
      const { hasCrop } = useUserStore()
      await Promise.all([this.getCurFunc(), ...(hasCrop ? [] : [this.getTransUnit(), useSellInfoStore().getSellSummary(null)])])
    },

    async getCurFunc() {
      const { data } = await queryInfoByPage({
        page: { pageNo: 1, pageSize: 10 },
        terNum: TerminalType.app,
        colCode: ColumnType.appService,
      })
      if (data?.list) this.hotFunc = data.list
    },

    async getTransUnit() {
      const [bookings, orders, purchases, bank, returnable] = await Promise.allSettled([
        getTransUnit(),
        getFarmOrderUnit(),
        getShopOrderUnit({ page: { pageNo: 1, pageSize: 10_000 } }),
        getBankUnit(),
        getFarmerGrainReturn(),
      ])
      const onTheirWay = dataOf(bookings)?.find(({ numType }) => numType === 'inTransit')
      const shop = dataOf(purchases)
      const grain = dataOf(returnable)
      this.setSummary({
        ...(onTheirWay && { inTrains: onTheirWay.num }),
        ...dataOf(orders),
        ...(shop && {
          shopOrderTotal: shop.total,
          shopOrderPendingCount: shop.list.filter(({ orderStatus }) => orderStatus === WAITING_FOR_BUYER).length,
        }),
        ...dataOf(bank),
        ...(grain && { remainingTonnage: add(...(grain.orderFarmerDTOS ?? []).map(({ grainRemaining }) => grainRemaining)) }),
      })
    },
  },
})

onResetAccount(() => useServiceStore().$reset())
