import { defineStore } from 'pinia'
import { queryInfoByPage } from '@/api/home'
import type { Article } from '@/api/home'
import { getBankUnit, getFarmerGrainReturn, getFarmOrderUnit, getShopOrderUnit, getTransUnit } from '@/api/sellInfo'
import { add } from '@/utils/decimal'
import { ColumnType, TerminalType } from '@/utils/enums'
import { optionalList, optionalRecord, recordOrNull } from '@/utils/replies'
import { onResetAccount } from './resetAccount'
import { useSellInfoStore } from './sellInfo.store'
import { useUserStore } from './user.store'

/** The figures of the seller's business summary before they are loaded. The sales figures come from `useSellInfoStore`. */
const emptySummary = {
  /** The number of bookings whose trucks are on their way. */
  inTrains: 0,
  signedArea: 0,
  performanceYield: 0,
  shopOrderTotal: 0,
  shopOrderPendingCount: 0,
  payableCost: 0,
  quantity: 0,
  /** Grain that the seller may still deliver, in tonnes. */
  remainingTonnage: 0,
}
type Summary = typeof emptySummary

/** `orderStatus` of an order that waits for the buyer. */
const WAITING_FOR_BUYER = 20

/** For a page with the seller's services. The app has no such page yet. */
export const useServiceStore = defineStore('serviceStore', {
  state: () => ({
    hotFunc: [] as Article[],
    summary: { ...emptySummary },
  }),
  getters: {
    dealData({ summary }) {
      const { totalSettlement, totalPayment } = useSellInfoStore().sellSummary
      return { totalSettlement, totalPayment, ...summary }
    },
  },
  actions: {
    setSummary(summary: Partial<Summary> = {}) {
      this.summary = { ...this.summary, ...summary }
    },

    async initService() {
      const { hasCrop } = useUserStore()
      await Promise.all([this.getCurFunc(), ...(hasCrop ? [] : [this.getTransUnit(), useSellInfoStore().getSellSummary(null)])])
    },

    async getCurFunc() {
      const page = { pageNo: 1, pageSize: 10 }
      const reply = await queryInfoByPage({ page, terNum: TerminalType.app, colCode: ColumnType.appService })
      this.hotFunc = recordOrNull(reply)?.list ?? this.hotFunc
    },

    /** Loads the summary. If a request fails, its figures stay as they were. */
    async getTransUnit() {
      const [bookings, orders, shop, bank, grain] = await Promise.all([
        optionalList(getTransUnit()),
        optionalRecord(getFarmOrderUnit()),
        optionalRecord(getShopOrderUnit({ page: { pageNo: 1, pageSize: 10_000 } })),
        optionalRecord(getBankUnit()),
        optionalRecord(getFarmerGrainReturn()),
      ])
      const inTransit = bookings.find(({ numType }) => numType === 'inTransit')
      this.setSummary({
        ...(inTransit && { inTrains: inTransit.num }),
        ...orders,
        ...(shop && {
          shopOrderTotal: shop.total,
          shopOrderPendingCount: shop.list.filter(({ orderStatus }) => orderStatus === WAITING_FOR_BUYER).length,
        }),
        ...bank,
        ...(grain && { remainingTonnage: add(...(grain.orderFarmerDTOS ?? []).map(({ grainRemaining }) => grainRemaining)) }),
      })
    },
  },
})

onResetAccount(() => useServiceStore().$reset())
