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

/** Kept ready for a page with the seller's services, which the app doesn't have yet. */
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
      const page = { pageNo: 1, pageSize: 10 }
      const reply = await queryInfoByPage({ page, terNum: TerminalType.app, colCode: ColumnType.appService })
      this.hotFunc = recordOrNull(reply)?.list ?? this.hotFunc
    },

    /** A figure that nobody tells stays as it was. */
    async getTransUnit() {
      const [bookings, orders, shop, bank, grain] = await Promise.all([
        optionalList(getTransUnit()),
        optionalRecord(getFarmOrderUnit()),
        optionalRecord(getShopOrderUnit({ page: { pageNo: 1, pageSize: 10_000 } })),
        optionalRecord(getBankUnit()),
        optionalRecord(getFarmerGrainReturn()),
      ])
      const onTheirWay = bookings.find(({ numType }) => numType === 'inTransit')
      this.setSummary({
        ...(onTheirWay && { inTrains: onTheirWay.num }),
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
