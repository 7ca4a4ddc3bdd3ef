// The log-in to the finance platform, which knows the app's users by its own customers and tokens.
import { computed } from 'vue'
import { fetchFinanceToken } from '@/api/common/financeToken'
import { getFinanceIsOpened } from '@/api/finance'
import type { FinanceCustomer } from '@/api/finance'
import { removeStorage, setStorageExpansion } from '@/device/storage'
import { redirectTo, useIsOnTop } from '@/navigation'
import { useFinanceStore } from '@/store/finance.store'
import type { CustomerRecord } from '@/store/finance.store'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { recordOrNull, okData } from '@/utils/replies'
import { showFailure } from '@/utils/showFailure'
import { UserError } from '@/utils/userError'
import { useAccount } from './useAccount'

export interface FinanceLogIn {
  /** Looks for the customer first and fetches a token only for one; without it the token comes first. */
  customerFirst?: boolean
  /** Whom the platform looks for. Unless given: the enterprise, or the person's user id. */
  userId?: string
}

/** "unopened": the user is no customer yet and has to open the service. */
export type FinanceOutcome = 'opened' | 'unopened' | 'failed'

/** Somebody else may have signed in meanwhile. */
function assertCurrent(session: string): void {
  if (session !== useUserStore().token) throw new Cancelled()
}

async function customerKey(session: string): Promise<string> {
  const { isEnterprise, fetchIdentity } = useAccount()
  if (isEnterprise.value) {
    const { companyId } = await fetchIdentity()
    // Without it the platform knows nobody, and would have the enterprise open what it has.
    if (!companyId) throw new UserError('没有找到企业信息，请稍后再试')
    return `${companyId}&token=${session}`
  }
  return (await useUserStore().awaitUserInfo()).userId ?? ''
}

/** The only place that says who the customer is. Whom the platform doesn't know is nobody's customer any more. */
function keepCustomer(customer: FinanceCustomer | null): void {
  const finance = useFinanceStore()
  if (!customer) {
    finance.forgetCustomer()
    return ['customerId', 'customerName', 'level'].forEach(removeStorage)
  }
  const { id = '', customerName = '', customerPhone = '', customerNumber = '', customerType = '' } = customer
  finance.userInfo = { customerId: id, customerName, customerPhone, customerNumber, customerType, isOpenFinance: true }
  finance.level = {
    GRAIN_BANK_RATING: customer.foodBankLoanGrade,
    SELVANE_MALL_RATING: customer.selvaneMallGrade,
    ORDER_AGRICULTURE_RATING: customer.orderFarmingGrade,
    PLANTING_LOAN_RATING: customer.plantationLoanGrade,
    COMPREHENSIVE: customer.compreGrade,
  }
  setStorageExpansion({ customerId: id, customerName, level: finance.level })
}

async function begin(session: string, { customerFirst, userId }: FinanceLogIn): Promise<boolean> {
  // Guests are told to sign in.
  if (!session) await useUserStore().awaitUserInfo()
  removeStorage('auth')
  // The platform tells its customers by the app's own credential, too, so neither answer waits for the other.
  const ask = async () => getFinanceIsOpened(userId ?? (await customerKey(session)))
  const [reply, token] = await Promise.allSettled([ask(), customerFirst ? undefined : fetchFinanceToken()])
  assertCurrent(session)
  if (reply.status === 'rejected') throw reply.reason
  const told = recordOrNull(reply.value)
  // Without an id it is nobody. That the service isn't opened yet takes a yes.
  const customer = told?.id ? told : null
  if (!customer) okData(reply.value)
  keepCustomer(customer)
  if (token.status === 'rejected') throw token.reason
  // The finance pages open without a token too; most of them then show what everybody may see.
  if (customerFirst && customer) await fetchFinanceToken().catch(() => undefined)
  return !!customer
}

let underWay: { session: string; opened: Promise<boolean> } | undefined

/** One at a time, whatever they ask for: a second log-in would take the first one's token away. */
function enter(way: FinanceLogIn): Promise<boolean> {
  const { token: session } = useUserStore()
  if (underWay?.session === session) return underWay.opened
  const mine = { session, opened: begin(session, way) }
  underWay = mine
  const end = () => {
    if (underWay === mine) underWay = undefined
  }
  mine.opened.then(end, end)
  return mine.opened
}

export function useFinanceSession() {
  return {
    /** Logs in, also who is already; who asks while it runs gets the same outcome. A refusal is told here. */
    async logIn(way: FinanceLogIn = {}): Promise<FinanceOutcome> {
      try {
        return (await enter(way)) ? 'opened' : 'unopened'
      } catch (error) {
        if (error instanceof Error && !(error instanceof UserError)) throw error
        showFailure(error)
        return 'failed'
      }
    },
  }
}

/** The user as a customer of the finance platform, for every page that needs to know. */
export function useFinanceCustomer() {
  const finance = useFinanceStore()
  const isOnTop = useIsOnTop()

  /**
   * The customer, logged in first where the page was opened by a link or a reload; nothing while the service isn't opened.
   * Throws what went wrong, for `useLoad` to tell.
   */
  async function findCustomer(): Promise<CustomerRecord | undefined> {
    // The customer outlives a session that has expired, and is nobody's to see until it is renewed.
    const isKnown = () => !!useUserStore().token && finance.userInfo.isOpenFinance
    // Without a token, which every deed asks for again, the customer can still look things up.
    if (!isKnown()) {
      await enter({}).catch((failure: unknown) => {
        if (!isKnown()) throw failure
      })
    }
    return isKnown() ? finance.userInfo : undefined
  }

  /**
   * The same for pages that only customers can use: all others are led to open the service, in place of the page, and from
   * there to what they came for.
   */
  async function awaitCustomer(type: 'finance' | 'plantingLoan' = 'finance'): Promise<CustomerRecord> {
    const customer = await findCustomer()
    if (customer) return customer
    if (isOnTop()) redirectTo('/pages-finance/openservice/index', { type })
    throw new Cancelled()
  }

  return {
    customer: computed(() => finance.userInfo),
    /** Grades by their kind. */
    level: computed(() => finance.level),
    findCustomer,
    awaitCustomer,
  }
}
