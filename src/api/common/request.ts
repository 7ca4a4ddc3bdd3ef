// The HTTP layer: every request to the backend goes through here.
import { baseUrl, financeBaseUrl } from '@/utils/environment'
import { getStorage, removeStorage } from '@/device/storage'
import { Cancelled } from '@/utils/cancelled'
import { NoResponse } from '@/utils/noResponse'
import { delay } from '@/utils/delay'
import { parseJson } from '@/utils/parseJson'
import { monotonicNow } from '@/utils/monotonicNow'
import { UserError } from '@/utils/userError'

/** Body of a response. A success has the `code` "10000" (text) from the gateway, or 200 (number) from the finance platform. */
export interface Reply<T = unknown> {
  code: string | number
  success?: boolean
  /** Text for the user, such as the reason of a refusal; see `removeSuccessText`. */
  message?: string
  /** Usually null if the backend refuses. After a check with `isOk`, TypeScript knows that it isn't null. */
  data: T | null
}

/** Body or query parameters of a request. */
export type RequestData = object

export interface RequestOptions {
  /** "finance" sends the request to the finance platform. */
  type?: 'finance'
  /** Function that fetches the user's token for the finance platform; see `financeOptions`. */
  fetchToken?: () => Promise<void>
  /**
   * Whether the request changes something: saves, signs, sends a text message, requests a binding price. The default is false for GET,
   * and true for the other methods. If the response is lost, read requests are retried automatically, but write requests never.
   */
  isWrite?: boolean
  /** Query parameters of a request that isn't a GET. */
  params?: RequestData
  /** If the session has expired, repeat the request without a token, because guests may read the data too. */
  retryAsGuest?: boolean
  /** Set if the caller itself handles an expired session. Then the app doesn't sign the user out. */
  handlesSessionEnd?: boolean
  /** 1 adds the header `operFrom: 1`, which `webLogin` needs. */
  operFrom?: string | number
  responseType?: 'arraybuffer'
  header?: Record<string, string>
  /** Milliseconds. Set it for requests that may take longer than 30 seconds. */
  timeout?: number
}

/** Options of a file upload. The names of the form fields differ between endpoints. */
interface UploadOptions {
  /** "finance" sends the file to the finance platform, which accepts files without a token. */
  type?: 'finance'
  /** Name of the form field that holds the file. */
  fileField?: string
  fileName?: string
  otherFields?: Record<string, string>
}

/** Options of requests for data that guests may read too. */
export const guestOptions: RequestOptions = { retryAsGuest: true }

/** Reasons of a `NoResponse` error after which a retry may succeed. */
const RETRYABLE_REASONS = ['offline', 'busy', 'lostByGateway', 'backendFailed']
/** Milliseconds before the first and the second retry. */
const RETRY_DELAYS = [1000, 3000]

/** Call it after write requests. Throws if the reply isn't an object, because then nobody knows whether the request succeeded. */
export function assertObjectReply(reply: unknown): void {
  if (Object(reply) !== reply) throw new NoResponse('backendFailed')
}

type HttpMethod = 'GET' | 'POST' | 'PUT' | 'DELETE'

const DEFAULT_TIMEOUT = 30_000
/** Pictures and files need longer on a weak mobile connection. */
const UPLOAD_TIMEOUT = 60_000

/**
 * Builds a request path and encodes the values in it: path`user-center/api/bank/getDetail/${id}`.
 * undefined and null become an empty text. The values of an array are joined by commas.
 */
export function path(parts: TemplateStringsArray, ...values: unknown[]): string {
  return parts.reduce((result, text, index) => result + encodePathValue(values[index - 1]) + text)
}

function encodePathValue(value: unknown): string {
  return Array.isArray(value) ? value.map(encodePathValue).join(',') : encodeURIComponent(String(value ?? ''))
}

function toQueryString(parameters: RequestData): string {
  return Object.entries(parameters)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [key, typeof value === 'object' ? JSON.stringify(value) : String(value)].map(encodeURIComponent).join('='))
    .join('&')
}

function addQuery(address: string, parameters: RequestData): string {
  const query = toQueryString(parameters)
  return query ? `${address}${address.includes('?') ? '&' : '?'}${query}` : address
}

/** What the request layer needs from the stores: the tokens, and a function to call when the session has ended. */
interface SessionAccess {
  /** Returns the session token, or an empty text for a guest. */
  token: () => string
  /** Returns the token of the first sign-in step, before the user has chosen an account. */
  authorizedToken: () => string
  /** Throws a refusal for guests, after which the app asks them to sign in. */
  assertSignedIn: () => void
  /** `code` "401": the session has expired; "501": the enterprise account was suspended. */
  onSessionEnd: (code: string | number) => void
}

const session: SessionAccess = { token: () => '', authorizedToken: () => '', assertSignedIn: () => {}, onSessionEnd: () => {} }

/** The stores call this function, because the request layer must not import them. */
export const connectSession = (source: Partial<SessionAccess>) => Object.assign(session, source)

/** Returns the session token. Until the user has chosen an account, it is the token of the first sign-in step. */
export const getSessionToken = () => session.token() || session.authorizedToken()

function toSessionHeader(token: string): Record<string, string> {
  return token ? { 'X-access-token': token } : {}
}

/**
 * Returns the header that authorises a request to the finance platform, and fetches the user's token if it is missing. If that fails, or
 * for guests, read requests use the app's own credential, and write requests fail.
 */
async function fetchFinanceHeader(path: string, { fetchToken, isWrite }: RequestOptions): Promise<Record<string, string>> {
  if (path.includes('APP_OPEN') || path.includes('warehouseReceipt/pledgeCount')) return {}
  // The platform accepts some write requests with the app's own credential, but can't assign them to the user.
  if (isWrite) session.assertSignedIn()
  if (fetchToken && session.token() && !getStorage('auth')) {
    try {
      await rejectIfPhoneSlept(fetchToken)
    } catch (failure) {
      // Don't throw NoResponse: it would mean that the outcome is unknown, but the write request wasn't sent.
      if (isWrite) throw failure instanceof NoResponse ? new UserError(failure.message, { cause: failure }) : failure
    }
  }
  return { Authorization: getStorage<string>('auth') || `Basic ${import.meta.env.VITE_FINANCE_CLIENT}` }
}

async function fetchWithTimeout(
  address: string,
  init: RequestInit,
  readResponse: (response: Response) => Promise<unknown>,
  timeout = DEFAULT_TIMEOUT,
): Promise<unknown> {
  const abortController = new AbortController()
  const timer = setTimeout(() => abortController.abort(), timeout)
  const wasOffline = !navigator.onLine
  try {
    const response = await fetch(address, { ...init, signal: abortController.signal })
    const reason = gatewayErrors[response.status]
    if (reason) throw new NoResponse(reason)
    return await readResponse(response)
  } catch (error) {
    if (error instanceof NoResponse) throw error
    throw new NoResponse(abortController.signal.aborted ? 'timeout' : wasOffline && !navigator.onLine ? 'unsent' : 'offline', error)
  } finally {
    clearTimeout(timer)
  }
}

/** Rejects a response that took so long that the phone must have slept since, because its data is outdated. */
async function rejectIfPhoneSlept<T>(sendRequest: () => Promise<T>): Promise<T> {
  const startedAt = monotonicNow()
  const result = await sendRequest()
  if (monotonicNow() - startedAt > 2 * UPLOAD_TIMEOUT) throw new NoResponse('timeout')
  return result
}

/** Retries a read request up to two times. Doesn't retry while the phone is offline: `retryOnReconnect` does that later. */
async function withRetries<T>(sendRequest: () => Promise<T>): Promise<T> {
  const attempt = () => rejectIfPhoneSlept(sendRequest)
  const token = getSessionToken()
  for (const wait of RETRY_DELAYS) {
    try {
      return await attempt()
    } catch (error) {
      if (!(error instanceof NoResponse) || !RETRYABLE_REASONS.includes(error.reason)) throw error
      if (navigator.onLine) await delay(wait)
      if (!navigator.onLine || (token && token !== getSessionToken())) throw error
    }
  }
  return attempt()
}

/** HTTP statuses with which the gateway itself responds. The body isn't the backend's reply, even if it looks like one. */
const gatewayErrors: Record<number, NoResponse['reason'] | undefined> = { 429: 'busy', 502: 'lostByGateway', 503: 'busy', 504: 'timeout' }

async function readBody(response: Response): Promise<unknown> {
  const text = await response.text()
  const body = parseJson<unknown>(text, text)
  // The backend always sends a code. An error response without a code may be the gateway's error page.
  if (!response.ok && !Object(body).code) throw new NoResponse(response.status < 500 ? 'busy' : 'backendFailed')
  return body
}

/** Returns the bytes of a picture. If the request was refused, the response has JSON or HTML, which starts with "{" or "<". */
async function readPicture(response: Response): Promise<unknown> {
  const copy = response.clone()
  const bytes = await response.arrayBuffer()
  const isText = !response.ok || ['{', '<'].includes(String.fromCharCode(new Uint8Array(bytes)[0]))
  return isText ? readBody(copy) : bytes
}

/** Messages that only say "success". They are useless: some refusals have them too, and after a success the page shows its own text. */
const SUCCESS_TEXT = /^([^未没不]{0,4}成功|success|ok)?[。！!]?$/i

function removeSuccessText<T>(reply: Reply<T>): Reply<T> {
  const { message } = Object(reply) as Partial<Reply>
  if (typeof message === 'string' && SUCCESS_TEXT.test(message.trim())) delete reply.message
  return reply
}

const hasSessionEnded = ({ code }: Reply) => ['401', '501'].includes(String(code))

/** Sends a request and handles the codes with which the session ends. The caller has to check all other codes. */
async function send<T>(method: HttpMethod, path: string, data: RequestData | null, callOptions: RequestOptions): Promise<Reply<T>> {
  const options = { isWrite: method !== 'GET', ...callOptions }
  const token = getSessionToken()
  const reply = await sendWithToken<T>(token, method, path, data, options)
  const { code } = Object(reply) as Reply
  const isExpired = hasSessionEnded(Object(reply))
  if (isExpired && !options.handlesSessionEnd && token === getSessionToken()) session.onSessionEnd(code)
  const hasChangedAccount = token !== getSessionToken()
  const isGuest = () => !session.token()
  if (isExpired && hasChangedAccount && options.retryAsGuest && isGuest()) {
    const guestReply = await sendWithToken<T>('', method, path, data, options)
    if (isGuest() && !hasSessionEnded(Object(guestReply))) return guestReply
  }
  // The user signed out or switched accounts during the request, so the response must not reach the new account.
  if (hasChangedAccount && (token || isExpired)) throw new Cancelled({ mayHaveSucceeded: !isExpired })
  if (isExpired || code === 403) throw reply
  return reply
}

async function sendWithToken<T>(
  token: string,
  method: HttpMethod,
  path: string,
  data: RequestData | null,
  options: RequestOptions,
  isLastTry = false,
): Promise<Reply<T>> {
  const isFinance = options.type === 'finance'
  const credential = isFinance ? await fetchFinanceHeader(path, options) : {}
  const financeToken = getStorage('auth')
  const address = (isFinance ? financeBaseUrl : baseUrl) + path
  const init: RequestInit = {
    method,
    headers: {
      ...options.header,
      'content-type': 'application/json',
      ...toSessionHeader(token),
      ...credential,
      ...(String(options.operFrom) === '1' ? { operFrom: '1' } : {}),
      // This is a response header, which has no effect in a request. The gateway has always received it, so keep it.
      'Access-Control-Allow-Origin': 'true',
    },
  }
  if (method !== 'GET' && data !== null) init.body = JSON.stringify(data)
  const url = addQuery(address, (method === 'GET' ? data : options.params) ?? {})
  const isPicture = options.responseType === 'arraybuffer'
  const attempt = async () => {
    const reply = await fetchWithTimeout(url, init, isPicture ? readPicture : readBody, options.timeout)
    // HTML comes from the sign-in page of a Wi-Fi network, so the request never reached the backend.
    if ((method !== 'GET' || isPicture) && typeof reply === 'string' && /^\s*(<|$)/.test(reply)) throw new NoResponse('busy')
    // Some endpoints return a plain text, but the text "null" means that the backend failed.
    if (method !== 'GET' && reply === 'null') throw new NoResponse('backendFailed')
    return reply
  }
  const reply = await (options.isWrite ? attempt() : withRetries(attempt))
  // Code 401: the finance token has expired and the platform did nothing, so repeat the request with a new token.
  if (isFinance && financeToken && Object(reply).code === 401) {
    if (financeToken === getStorage('auth')) removeStorage('auth')
    if (options.fetchToken && !isLastTry && token === getSessionToken()) return sendWithToken(token, method, path, data, options, true)
  }
  return removeSuccessText(reply as Reply<T>)
}

const request = {
  /** Sends a POST that only reads data, so it is retried like a GET. */
  read: <T>(path: string, data: RequestData | null = {}, options: RequestOptions = {}) =>
    send<T>('POST', path, data, { ...options, isWrite: false }),
  get: <T>(path: string, data: RequestData | null = {}, options: RequestOptions = {}) => send<T>('GET', path, data, options),
  post: <T>(path: string, data: RequestData | null = {}, options: RequestOptions = {}) => send<T>('POST', path, data, options),
  put: <T>(path: string, data: RequestData | null = {}, options: RequestOptions = {}) => send<T>('PUT', path, data, options),
  del: <T>(path: string, data: RequestData | null = {}, options: RequestOptions = {}) => send<T>('DELETE', path, data, options),

  /** Uploads a picture; `data.id` of the response is its file id. Set `secret` for identity cards, faces and bank cards. */
  upload: (file: string, secret = false) =>
    request.uploadFile<{ id: string }>('user-center/api/common/upload', file, {
      fileField: 'image',
      fileName: 'picture.jpg',
      otherFields: secret ? { secretFlag: '2' } : {},
    }),

  /** Uploads a file, given as a Blob or by its local URL. */
  async uploadFile<T>(path: string, file: string | Blob, options: UploadOptions = {}): Promise<Reply<T>> {
    const { type, fileField = 'file', fileName = 'file', otherFields = {} } = options
    const form = new FormData()
    for (const [key, value] of Object.entries(otherFields)) form.append(key, value)
    form.append(fileField, file instanceof Blob ? file : await fetch(file).then((response) => response.blob()), fileName)
    const token = getSessionToken()
    const isFinance = type === 'finance'
    // Set no content-type: the browser adds it, together with the boundary between the form fields.
    const init = { method: 'POST', headers: isFinance ? {} : toSessionHeader(token), body: form }
    const body = await fetchWithTimeout((isFinance ? financeBaseUrl : baseUrl) + path, init, readBody, UPLOAD_TIMEOUT)
    const reply = removeSuccessText(body as Reply<T>)
    if (token !== getSessionToken()) throw new Cancelled()
    if (!isFinance && hasSessionEnded(Object(reply))) {
      session.onSessionEnd(reply.code)
      throw token ? new Cancelled() : reply
    }
    return reply
  },

  /** Downloads a file from a URL that the backend has returned. Such URLs need no token. */
  async download(address: string): Promise<Blob> {
    const readFile = async (response: Response) => (response.ok ? response.blob() : undefined)
    const file = await withRetries(() => fetchWithTimeout(address, {}, readFile, UPLOAD_TIMEOUT))
    // If the download was refused, the response has JSON or HTML instead of the file.
    if (file instanceof Blob && file.size && !/json|html/.test(file.type)) return file
    throw new NoResponse('busy')
  },

  /** Fetches a picture by its file id. Returns a local URL (`toPath`) or a data URL, and an empty text if there is no such picture. */
  async showImg(id = '', toPath = true): Promise<string> {
    if (!id) return ''
    const options = { ...guestOptions, responseType: 'arraybuffer' } as const
    const bytes = await send('GET', path`user-center/api/common/bridge/image?ossUrlId=${id}`, {}, options)
    if (!(bytes instanceof ArrayBuffer)) return ''
    const picture = new Blob([bytes], { type: 'image/jpg' })
    return toPath ? URL.createObjectURL(picture) : readAsDataUrl(picture)
  },
}

function readAsDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve((reader.result as string).replace(',', ', '))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}

export default request
