import { defineStore } from 'pinia'
import type { BankCard } from '@/api/user'
import { useGrainSellDealStore, useGrainSellFinishStore } from './grainSell.store'
import { onResetAccount } from './resetAccount'

/** What the pages of one booking hand to one another. */
export const useReservationStore = defineStore('reservationStore', {
  state: () => ({
    /** The tab of the booking lists. */
    grainSellTabState: 0,
    /** The card that the money goes to. */
    currentBankCardInfo: {} as Partial<BankCard> | null,
  }),
  actions: {
    chooseBankCard(card: Partial<BankCard> | null) {
      this.currentBankCardInfo = card
    },

    reloadTabData() {
      useGrainSellDealStore().reload()
      useGrainSellFinishStore().reload()
    },
  },
})

onResetAccount(() => useReservationStore().$reset())
