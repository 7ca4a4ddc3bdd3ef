import { ref } from 'vue'
import { getCreditAccess, loanPermit } from '@/api/finance'
import type { FinanceProduct } from '@/api/finance'
import { navigateTo, useIsCurrentPage } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { toast, withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { delay } from '@/utils/delay'
import { useFinanceCustomer } from './useFinanceSession'

/** Opens the loan application of a product, if the platform permits it. Otherwise shows the reason. */
export function useLoanStart() {
  const { awaitCustomer } = useFinanceCustomer()
  const isCurrentPage = useIsCurrentPage()
  const isStarting = ref(false)

  async function getLoanPermit(productId: string): Promise<boolean> {
    const { customerId } = await awaitCustomer()
    const reply = await loanPermit({ productId, customerId })
    const isPermitted = isOk(reply) && String(reply.data) !== 'false'
    if (!isPermitted) toast(reply.message || '该产品暂时不能申请借款')
    return isPermitted
  }

  /**
   * `isPermitted` is true if the platform has already permitted the loan. `CreditFree` only becomes part of the page's query; the
   * page itself uses the product's `creditType`.
   */
  const openLoan = clickOnce(async (product: FinanceProduct, CreditFree?: boolean, isPermitted?: boolean) => {
    isStarting.value = true
    try {
      if (!isPermitted && !(await getLoanPermit(product.productId))) return
      if (isCurrentPage()) await navigateTo('/pages-finance/applyLoan/index', { product, CreditFree: !!CreditFree, insert: 1 })
      await delay(500)
    } finally {
      isStarting.value = false
    }
  })

  return { isStarting, openLoan }
}

/** Access levels of a customer at a lender. With any other level, the lender rejects the customer. */
export const ACCESS_ALLOWED = 1
export const ACCESS_CHECK_FAILED = 3

export interface CreditAccess {
  accessLevel: number
  message?: string
}

/** Whether the lender is still deciding about the credit application. */
export const isCreditApplicationPending = ({ creditStatus = '' }: Pick<FinanceProduct, 'creditStatus'>): boolean =>
  ['FUNDERAUDITING', 'FIRSTAUDITING', 'TOBE_SIGNED', 'SECONDAUDITING'].includes(creditStatus)

/** Whether the lender checks the customer before they can apply. */
export const needsCustomerReview = ({ firstApproveStep, isSupple }: Pick<FinanceProduct, 'firstApproveStep' | 'isSupple'>): boolean =>
  !!firstApproveStep?.includes('ADMITTENCE') && String(isSupple) === '0'

/** Opens the credit application of a product. */
export function useCreditStart() {
  const { awaitCustomer } = useFinanceCustomer()
  const isCurrentPage = useIsCurrentPage()

  async function fetchCreditAccess({ funderId }: FinanceProduct): Promise<CreditAccess> {
    const { customerName: cusName, customerPhone, customerNumber: certificateCode } = await awaitCustomer()
    const query = { month: 12, cusName, customerPhone, certificateType: '10', certificateCode, funderId } as const
    const reply = await withSpinner(() => getCreditAccess(query))
    return { accessLevel: isOk(reply) ? Number(reply.data) : ACCESS_CHECK_FAILED, message: reply.message }
  }

  async function openCreditApplication(product: FinanceProduct): Promise<void> {
    if (isCurrentPage()) await navigateTo('/pages-finance/applyCredit/apply', { product, CreditFree: 1, insert: 1 })
  }

  /** Opens the credit application if the lender accepts the customer. Otherwise shows the reason. */
  async function openCreditApplicationIfAllowed(product: FinanceProduct): Promise<void> {
    const { accessLevel, message } = await fetchCreditAccess(product)
    if (accessLevel === ACCESS_ALLOWED) await openCreditApplication(product)
    else toast(message, accessLevel === ACCESS_CHECK_FAILED ? 2000 : 3000)
  }

  return { fetchCreditAccess, openCreditApplication, openCreditApplicationIfAllowed }
}
