import { defineStore } from 'pinia'
import type { BankCard } from '@/api/user'
import { useGrainSellDealStore, useGrainSellFinishStore } from './grainSell.store'
import { onResetAccount } from './resetAccount'

/** The data that the pages of a booking share. */
export const useReservationStore = defineStore('reservationStore', {
  state: () => ({
    /** The open tab of the booking lists. */
    grainSellTabState: 0,
    /** The bank card for the payment to the seller. */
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
