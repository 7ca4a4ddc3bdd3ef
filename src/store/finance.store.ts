import { defineStore } from 'pinia'
import { onResetAccount } from './resetAccount'

/** What the finance pages share. */
export const useFinanceStore = defineStore('financeStore', {
  state: () => ({
    /** The user as a customer of the finance platform; empty until the service is opened. */
    userInfo: {
      customerId: '',
      customerName: '',
      customerPhone: '',
      customerNumber: '',
      customerType: '',
      isOpenFinance: false,
    },
    /** The steps of a planting loan by process: code and caption of each. */
    processNode: {} as Record<string, Record<string, string>>,
    /** The states of a planting loan, grouped by the step that they light. */
    stepStatus: [] as string[][],
    bankInfo: {} as Record<string, string>,
  }),
})

onResetAccount(() => useFinanceStore().$reset())
