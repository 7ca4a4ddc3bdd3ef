// The log-in to the finance platform, which has its own tokens and its own customer records of the app's users.
import { computed } from 'vue'
import { fetchFinanceToken } from '@/api/common/financeToken'
import { getFinanceIsOpened } from '@/api/finance'
import type { FinanceCustomer } from '@/api/finance'
import { removeStorage, setStorageExpansion } from '@/device/storage'
import { redirectTo, useIsCurrentPage } from '@/navigation'
import { createEmptyCustomer, useFinanceStore } from '@/store/finance.store'
import type { CustomerRecord } from '@/store/finance.store'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { recordOrNull, okData } from '@/utils/replies'
import { showFailure } from '@/utils/showFailure'
import { UserError } from '@/utils/userError'
import { useAccount } from './useAccount'

export interface FinanceLogInOptions {
  /** Fetch the token only after the platform has found the customer. By default both requests run at the same time. */
  tokenNeedsCustomer?: boolean
  /** Identifies the customer. By default, that is the enterprise or the person who is signed in. */
  userId?: string
}

/** "notCustomer": the user has to open the finance service first. */
export type FinanceLogInResult = 'customer' | 'notCustomer' | 'failed'

/** Throws if the user who started the log-in has signed out, or another user has signed in. */
function assertSessionIsCurrent(sessionToken: string): void {
  if (sessionToken !== useUserStore().token) throw new Cancelled()
}

/** Returns the `userId` with which `getFinanceIsOpened` finds the signed-in enterprise or person. */
async function getCustomerUserId(sessionToken: string): Promise<string> {
  const { isEnterprise, fetchIdentity } = useAccount()
  if (isEnterprise.value) {
    const { companyId } = await fetchIdentity()
    // Without the id, the platform would find no customer, and the app would ask the enterprise to open the service again.
    if (!companyId) throw new UserError('没有找到企业信息，请稍后再试')
    return `${companyId}&token=${sessionToken}`
  }
  return (await useUserStore().awaitUserInfo()).userId ?? ''
}

/** Replaces the stored customer, or removes it if the platform has found none. Only this function changes it. */
function storeCustomer(customer: FinanceCustomer | null): void {
  const finance = useFinanceStore()
  if (!customer) {
    finance.forgetCustomer()
    return ['customerId', 'customerName', 'level'].forEach(removeStorage)
  }
  const { id = '', customerName = '', customerPhone = '', customerNumber = '', customerType = '' } = customer
  finance.userInfo = { customerId: id, customerName, customerPhone, customerNumber, customerType, isOpenFinance: true }
  finance.creditGrades = {
    GRAIN_BANK_RATING: customer.foodBankLoanGrade,
    SELVANE_MALL_RATING: customer.selvaneMallGrade,
    ORDER_AGRICULTURE_RATING: customer.orderFarmingGrade,
    PLANTING_LOAN_RATING: customer.plantationLoanGrade,
    COMPREHENSIVE: customer.compreGrade,
  }
  setStorageExpansion({ customerId: id, customerName, level: finance.creditGrades })
}

async function requestLogIn(sessionToken: string, { tokenNeedsCustomer, userId }: FinanceLogInOptions): Promise<boolean> {
  // If no user is signed in, `awaitUserInfo` throws, and the app asks for a sign-in.
  if (!sessionToken) await useUserStore().awaitUserInfo()
  removeStorage('auth')
  // The request for the customer doesn't need the finance token, so both requests can run at the same time.
  const requestCustomer = async () => getFinanceIsOpened(userId ?? (await getCustomerUserId(sessionToken)))
  const [reply, token] = await Promise.allSettled([requestCustomer(), tokenNeedsCustomer ? undefined : fetchFinanceToken()])
  assertSessionIsCurrent(sessionToken)
  if (reply.status === 'rejected') throw reply.reason
  const record = recordOrNull(reply.value)
  const customer = record?.id ? record : null
  // Only a successful reply proves that the user isn't a customer. `okData` throws a refusal.
  if (!customer) okData(reply.value)
  storeCustomer(customer)
  if (token.status === 'rejected') throw token.reason
  // The finance pages work without a token too, but show less.
  if (tokenNeedsCustomer && customer) await fetchFinanceToken().catch(() => undefined)
  return !!customer
}

let currentLogIn: { sessionToken: string; isCustomer: Promise<boolean> } | undefined

/** Resolves with true if the user is a customer. Simultaneous calls share one log-in: a second one would invalidate the first token. */
function logInOnce(options: FinanceLogInOptions): Promise<boolean> {
  const { token: sessionToken } = useUserStore()
  if (currentLogIn?.sessionToken === sessionToken) return currentLogIn.isCustomer
  const logIn = { sessionToken, isCustomer: requestLogIn(sessionToken, options) }
  currentLogIn = logIn
  const end = () => {
    if (currentLogIn === logIn) currentLogIn = undefined
  }
  logIn.isCustomer.then(end, end)
  return logIn.isCustomer
}

export function useFinanceSession() {
  return {
    /** Logs in, even if the user is logged in already. Shows the message of a refusal itself. */
    async logIn(options: FinanceLogInOptions = {}): Promise<FinanceLogInResult> {
      try {
        return (await logInOnce(options)) ? 'customer' : 'notCustomer'
      } catch (error) {
        if (error instanceof Error && !(error instanceof UserError)) throw error
        showFailure(error)
        return 'failed'
      }
    },
  }
}

/** The user's customer record on the finance platform. */
export function useFinanceCustomer() {
  const finance = useFinanceStore()
  const isCurrentPage = useIsCurrentPage()
  /** Empty for guests: the record of an expired session stays in the store, but must not be shown until the user has signed in again. */
  const customer = computed(() => (useUserStore().token ? finance.userInfo : createEmptyCustomer()))

  /**
   * Returns the customer, and logs in first if necessary, for example after a reload. Undefined if the user hasn't opened the
   * service. Throws if the log-in fails, so call it inside `useLoad`.
   */
  async function findCustomer(): Promise<CustomerRecord | undefined> {
    const hasCustomer = () => customer.value.isOpenFinance
    // If only the finance platform's token is missing, ignore the failure: requests that need this token fetch it again.
    if (!hasCustomer()) {
      await logInOnce({}).catch((failure: unknown) => {
        if (!hasCustomer()) throw failure
      })
    }
    return hasCustomer() ? customer.value : undefined
  }

  /**
   * Returns the customer, for pages that only customers can use. Other users are redirected to the page that opens the service. `type`
   * decides where that page leads afterwards.
   */
  async function awaitCustomer(type: 'finance' | 'plantingLoan' = 'finance'): Promise<CustomerRecord> {
    const customer = await findCustomer()
    if (customer) return customer
    if (isCurrentPage()) redirectTo('/pages-finance/openservice/index', { type })
    throw new Cancelled()
  }

  return {
    customer,
    /** The customer's credit grades by service, for example `{ GRAIN_BANK_RATING: 'A' }`. */
    creditGrades: computed(() => finance.creditGrades),
    findCustomer,
    awaitCustomer,
  }
}
