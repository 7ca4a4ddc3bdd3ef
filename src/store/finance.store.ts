import { defineStore } from 'pinia'
import { onResetAccount } from './resetAccount'

/** The user's record as a customer of the finance platform. Empty until the user opens the service. */
export interface CustomerRecord {
  customerId: string
  customerName: string
  customerPhone: string
  customerNumber: string
  customerType: string
  isOpenFinance: boolean
}

export const createEmptyCustomer = (): CustomerRecord => ({
  customerId: '',
  customerName: '',
  customerPhone: '',
  customerNumber: '',
  customerType: '',
  isOpenFinance: false,
})

/** The data that the finance pages share. Pages read the customer with `useFinanceCustomer`. */
export const useFinanceStore = defineStore('financeStore', {
  state: () => ({
    userInfo: createEmptyCustomer(),
    /** The customer's credit grades by service, for example `{ GRAIN_BANK_RATING: 'A' }`. */
    creditGrades: {} as Record<string, string | undefined>,
    /** The step names of a planting loan, by process and step code. Used until the names from the finance platform are loaded. */
    processNode: {
      APPLY_GUARANTEE_LOAN: {
        LOAN_APPLY: '借款申请',
        LOAN_CONTRACT: '借款签约',
        GUARANTEE_CONTRACT: '担保签约',
        GUARANTEE_PAYMENT: '担保支付',
      },
      APPLY_CREDIT_LOAN: { APPLY_LOAN: '申请借款', LOAN_CONTRACT: '借款签约' },
    } as Record<string, Record<string, string> | undefined>,
    /** The status codes of a planting loan, grouped by the step that is highlighted. */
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
      this.userInfo = createEmptyCustomer()
      this.creditGrades = {}
    },
  },
})

onResetAccount(() => useFinanceStore().$reset())
