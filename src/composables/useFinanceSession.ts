// The log-in to the finance platform, which knows the app's users by its own customers and tokens.
import { getFinanceIsOpened, oauthToken } from '@/api/finance'
import type { FinanceCustomer } from '@/api/finance'
import { removeStorage, setStorage, setStorageExpansion } from '@/device/storage'
import { useFinanceStore } from '@/store/finance.store'
import { useUserStore } from '@/store/user.store'
import { toast } from '@/utils/feedback'
import { isFinanceOk } from '@/utils/isOk'
import { shareLoad } from '@/api/common/shareLoad'
import { useAccount } from './useAccount'

export interface FinanceLogIn {
  /** Looks for the customer first and fetches a token only for one; without it the token comes first. */
  customerFirst?: boolean
  /** Whom the platform looks for. Unless given: the enterprise, or the person's user id. */
  userId?: string
}

/** "unopened": the user is no customer yet and has to open the service. */
export type FinanceOutcome = 'opened' | 'unopened' | 'failed'

const { VITE_FINANCE_KEY, VITE_FINANCE_VECTOR } = import.meta.env

/** AES-128-CBC, as Base64. */
export async function encrypt(text: string, key = VITE_FINANCE_KEY, vector = VITE_FINANCE_VECTOR): Promise<string> {
  const bytes = (value: string) => new TextEncoder().encode(value)
  const cipher = await crypto.subtle.importKey('raw', bytes(key), 'AES-CBC', false, ['encrypt'])
  const result = await crypto.subtle.encrypt({ name: 'AES-CBC', iv: bytes(vector) }, cipher, bytes(text))
  return btoa(String.fromCharCode(...new Uint8Array(result)))
}

/** Until there is a new token, finance calls carry the app's own credential. */
async function fetchToken(session: string): Promise<boolean> {
  const { code, access_token, message } = await oauthToken(session, encodeURIComponent(await encrypt(session)))
  const granted = Number(code) === 200 && !!access_token
  if (granted) setStorage('auth', `Bearer ${access_token}`)
  else toast(message || '金融服务暂时登录不上，请稍后再试')
  return granted
}

async function customerKey(session: string): Promise<string> {
  const { isEnterprise, identity } = useAccount()
  if (isEnterprise.value) return `${(await identity()).companyId}&token=${session}`
  return (await useUserStore().awaitUserInfo()).userId ?? ''
}

function keepCustomer(customer: FinanceCustomer | null): void {
  const { id = '', customerName = '', customerPhone = '', customerNumber = '', customerType = '' } = customer ?? {}
  useFinanceStore().userInfo = {
    customerId: id,
    customerName,
    customerPhone,
    customerNumber,
    customerType,
    isOpenFinance: !!customer,
  }
  if (!customer) return
  setStorageExpansion({
    customerId: id,
    customerName,
    level: {
      GRAIN_BANK_RATING: customer.foodBankLoanGrade,
      SELVANE_MALL_RATING: customer.selvaneMallGrade,
      ORDER_AGRICULTURE_RATING: customer.orderFarmingGrade,
      PLANTING_LOAN_RATING: customer.plantationLoanGrade,
      COMPREHENSIVE: customer.compreGrade,
    },
  })
}

const logIn = shareLoad(async (session: string, { customerFirst, userId }: FinanceLogIn): Promise<FinanceOutcome> => {
  removeStorage('auth')
  if (!customerFirst && !(await fetchToken(session))) return 'failed'
  const reply = await getFinanceIsOpened(userId ?? (await customerKey(session)))
  if (!isFinanceOk(reply)) {
    toast(reply.message)
    return 'failed'
  }
  keepCustomer(reply.data)
  if (!reply.data) return 'unopened'
  // The finance pages open without a token too; most of them then show what everybody may see.
  if (customerFirst) await fetchToken(session).catch(() => false)
  return 'opened'
})

export function useFinanceSession() {
  return {
    /** One at a time: who asks while it runs gets the same outcome. */
    logIn: (way: FinanceLogIn = {}) => logIn(useUserStore().token, way),
  }
}
