// The user's token for the finance platform. `request` fetches it automatically if it is missing or has expired.
import { getStorage, removeStorage, setStorage } from '@/device/storage'
import { Cancelled } from '@/utils/cancelled'
import { UserError } from '@/utils/userError'
import request, { path, getSessionToken } from './request'
import type { RequestOptions } from './request'
import { shareRunningRequest } from './shareRunningRequest'

interface FinanceToken {
  access_token?: string
  message?: string
}

/** `password` is encrypted and already URL-encoded. */
export const oauthToken = (username: string, password: string) =>
  request.get(`${path`oauth/token?username=${username}`}&password=${password}`, {}, { type: 'finance' }) as Promise<FinanceToken>

const { VITE_FINANCE_KEY, VITE_FINANCE_VECTOR } = import.meta.env

/** Encrypts with AES-128-CBC and returns Base64. */
export async function encryptForFinance(text: string, key = VITE_FINANCE_KEY, vector = VITE_FINANCE_VECTOR): Promise<string> {
  const toBytes = (value: string) => new TextEncoder().encode(value)
  const cryptoKey = await crypto.subtle.importKey('raw', toBytes(key), 'AES-CBC', false, ['encrypt'])
  const encryptedBytes = await crypto.subtle.encrypt({ name: 'AES-CBC', iv: toBytes(vector) }, cryptoKey, toBytes(text))
  return btoa(String.fromCharCode(...new Uint8Array(encryptedBytes)))
}

/** Fetches a token and stores it as "auth". Sends one request at a time, because each new token invalidates the previous one. */
export const fetchFinanceToken = shareRunningRequest(async (): Promise<void> => {
  const sessionToken = getSessionToken()
  removeStorage('auth')
  const { access_token, message } = await oauthToken(sessionToken, encodeURIComponent(await encryptForFinance(sessionToken)))
  // Another user may have signed in while this was loading, also in another tab (tabs share localStorage).
  if (sessionToken !== getSessionToken() || sessionToken !== getStorage('token')) throw new Cancelled()
  if (!access_token) throw new UserError(message || '金融服务暂时登录不上，请稍后再试')
  setStorage('auth', `Bearer ${access_token}`)
})

/** Options for every request to the finance platform. */
export const financeOptions: RequestOptions = { type: 'finance', fetchToken: fetchFinanceToken }
