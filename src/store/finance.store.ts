import { defineStore } from 'pinia'
import { onResetAccount } from './resetAccount'

/** The user as a customer of the finance platform; empty until the service is opened. */
export interface CustomerRecord {
  customerId: string
  customerName: string
  customerPhone: string
  customerNumber: string
  customerType: string
  isOpenFinance: boolean
}

const nobody = (): CustomerRecord => ({
  customerId: '',
  customerName: '',
  customerPhone: '',
  customerNumber: '',
  customerType: '',
  isOpenFinance: false,
})

/** What the finance pages share. All of it goes with the account; pages read the customer with `useFinanceCustomer`. */
export const useFinanceStore = defineStore('financeStore', {
  state: () => ({
    userInfo: nobody(),
    /** The customer's grades by their kind. */
    level: {} as Record<string, string | undefined>,
    /** The steps of a planting loan by process, code and caption of each, until the platform has told its own. */
    processNode: {
      APPLY_GUARANTEE_LOAN: {
        LOAN_APPLY: '借款申请',
        LOAN_CONTRACT: '借款签约',
        GUARANTEE_CONTRACT: '担保签约',
        GUARANTEE_PAYMENT: '担保支付',
      },
      APPLY_CREDIT_LOAN: { APPLY_LOAN: '申请借款', LOAN_CONTRACT: '借款签约' },
    } as Record<string, Record<string, string> | undefined>,
    /** The states of a planting loan, grouped by the step that they light. */
    stepStatus: [
      ['FIRSTSCREEN', 'SUPPLEMENT', 'FIRSTAUDITING', 'SECONDAUDITING', 'EFFECTIVE', 'REFUSED', 'GIVEUP', 'CLOSEOFF'],
      ['LOANSIGN'],
      ['GUARANTEESIGN'],
      ['GUARANTEEPAY', 'DISTRIBUTION'],
    ],
    bankInfo: {} as Record<string, string>,
  }),

  actions: {
    forgetCustomer() {
      this.userInfo = nobody()
      this.level = {}
    },
  },
})

onResetAccount(() => useFinanceStore().$reset())
