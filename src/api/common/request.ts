// The HTTP layer: every request to the backend goes through here.
import { baseUrl, financeBaseUrl } from '@/utils/environment'
import { getStorage, removeStorage } from '@/device/storage'
import { Cancelled } from '@/utils/cancelled'
import { NoAnswer } from '@/utils/noAnswer'
import { delay } from '@/utils/delay'
import { parseJson } from '@/utils/parseJson'
import { monotonicNow } from '@/utils/monotonicNow'
import { UserError } from '@/utils/userError'

/** The response body of every endpoint. On success, the gateway's `code` is the text "10000", the finance platform's the number 200. */
export interface Reply<T = unknown> {
  code: string | number
  success?: boolean
  /** Text for the user, such as the reason of a refusal; see `removeSuccessText`. */
  message?: string
  /** Usually null in a refusal. After `isOk` it has the type that the endpoint declares. */
  data: T | null
}

export type Values = object

export interface RequestOptions {
  /** "finance" sends the request to the finance platform. */
  type?: 'finance'
  /** Fetches the user's token for the finance platform; see `financeOptions`. */
  fetchToken?: () => Promise<void>
  /**
   * Whether the request changes something: saves, signs, sends a text message, requests a binding price. By default every method
   * but GET does. Read requests are retried automatically when the response is lost, write requests never.
   */
  isWrite?: boolean
  /** Query parameters of a request that isn't a GET. */
  params?: Values
  /** See `forGuests`. */
  retryAsGuest?: boolean
  /** The caller deals with an expired session itself, so `SessionSource.onEnd` isn't called. */
  handlesSessionEnd?: boolean
  /** 1 adds the header `operFrom: 1`, which `webLogin` needs. */
  operFrom?: string | number
  responseType?: 'arraybuffer'
  header?: Record<string, string>
  /** Milliseconds; for requests that take longer than the default of 30 seconds. */
  timeout?: number
}

/** Form fields of a file upload, which differ between endpoints. */
interface UploadOptions {
  /** "finance": the finance platform, which accepts files without a token. */
  type?: 'finance'
  /** Name of the form field that holds the file. */
  field?: string
  /** File name. */
  name?: string
  /** Other form fields. */
  fields?: Record<string, string>
}

/** For data that guests may read too: if the session has expired, the request is repeated without a token. */
export const forGuests: RequestOptions = { retryAsGuest: true }

/** Failures after which a retry may succeed. */
const RETRYABLE = ['offline', 'busy', 'dropped', 'broken']
/** Milliseconds before the first and the second retry. */
const RETRY_DELAYS = [1000, 3000]

/** For write requests: a response that isn't an object (the text "null", for example) doesn't say whether the request succeeded. */
export function assertObjectReply(reply: unknown): void {
  if (Object(reply) !== reply) throw new NoAnswer('broken')
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

const TIMEOUT = 30_000
/** Pictures and files need longer on a weak mobile connection. */
const UPLOAD_TIMEOUT = 60_000

/**
 * Builds a request path and encodes the values in it: path`user-center/api/bank/getDetail/${id}`.
 * undefined and null add nothing; the values of an array are joined by commas.
 */
export function path(parts: TemplateStringsArray, ...values: unknown[]): string {
  return parts.reduce((result, text, index) => result + pathValue(values[index - 1]) + text)
}

function pathValue(value: unknown): string {
  return Array.isArray(value) ? value.map(pathValue).join(',') : encodeURIComponent(String(value ?? ''))
}

function queryText(values: Values): string {
  return Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [key, typeof value === 'object' ? JSON.stringify(value) : String(value)].map(encodeURIComponent).join('='))
    .join('&')
}

function withQuery(address: string, values: Values): string {
  const query = queryText(values)
  return query ? `${address}${address.includes('?') ? '&' : '?'}${query}` : address
}

/** Gives this layer the tokens of the stores, and receives the end of the session. */
interface SessionSource {
  /** Empty for a guest. */
  token: () => string
  /** Token of the first sign-in step, before an account is chosen. */
  authorizedToken: () => string
  /** `code` "401": the session has expired; "501": the enterprise account was suspended. */
  onEnd: (code: string | number) => void
}

const session: SessionSource = { token: () => '', authorizedToken: () => '', onEnd: () => {} }

/** Called by the stores, because this layer must not import them. */
export const connectSession = (source: Partial<SessionSource>) => Object.assign(session, source)

/** The session token, or until the account is chosen the token of the first sign-in step. */
export const getSessionToken = () => session.token() || session.authorizedToken()

function sessionHeader(token: string): Record<string, string> {
  return token ? { 'X-access-token': token } : {}
}

/**
 * The header that authorises a request to the finance platform. If a signed-in user's token can't be fetched, read requests use
 * the app's own credential; write requests fail.
 */
async function financeHeader(path: string, { fetchToken, isWrite }: RequestOptions): Promise<Record<string, string>> {
  if (path.includes('APP_OPEN') || path.includes('warehouseReceipt/pledgeCount')) return {}
  if (fetchToken && session.token() && !getStorage('auth')) {
    try {
      await rejectIfAsleep(fetchToken)
    } catch (failure) {
      // The write request itself wasn't sent, so its outcome isn't unknown: throw another error than NoAnswer.
      if (isWrite) throw failure instanceof NoAnswer ? new UserError(failure.message, { cause: failure }) : failure
    }
  }
  return { Authorization: getStorage<string>('auth') || `Basic ${import.meta.env.VITE_FINANCE_CLIENT}` }
}

async function fetchWithTimeout(
  address: string,
  init: RequestInit,
  read: (response: Response) => Promise<unknown>,
  timeout = TIMEOUT,
): Promise<unknown> {
  const abortController = new AbortController()
  const timer = setTimeout(() => abortController.abort(), timeout)
  const wasOffline = !navigator.onLine
  try {
    const response = await fetch(address, { ...init, signal: abortController.signal })
    const reason = gatewayErrors[response.status]
    if (reason) throw new NoAnswer(reason)
    return await read(response)
  } catch (error) {
    if (error instanceof NoAnswer) throw error
    throw new NoAnswer(abortController.signal.aborted ? 'timeout' : wasOffline && !navigator.onLine ? 'unsent' : 'offline', error)
  } finally {
    clearTimeout(timer)
  }
}

/** Rejects a response that arrives after the phone was asleep: it is outdated, and the user has left. */
async function rejectIfAsleep<T>(load: () => Promise<T>): Promise<T> {
  const startedAt = monotonicNow()
  const result = await load()
  if (monotonicNow() - startedAt > 2 * UPLOAD_TIMEOUT) throw new NoAnswer('timeout')
  return result
}

/** Retries a read request after a short loss of signal. While the phone is offline, `retryOnReconnect` takes over. */
async function withRetries<T>(load: () => Promise<T>): Promise<T> {
  const attempt = () => rejectIfAsleep(load)
  const token = getSessionToken()
  for (const wait of RETRY_DELAYS) {
    try {
      return await attempt()
    } catch (error) {
      if (!(error instanceof NoAnswer) || !RETRYABLE.includes(error.reason)) throw error
      if (navigator.onLine) await delay(wait)
      if (!navigator.onLine || (token && token !== getSessionToken())) throw error
    }
  }
  return attempt()
}

/**
 * HTTP statuses that the gateway sets itself: rate limit, bad response of the backend, backend unavailable, timeout. The body comes
 * from the gateway too, even if it looks like a response of the backend.
 */
const gatewayErrors: Record<number, NoAnswer['reason'] | undefined> = { 429: 'busy', 502: 'dropped', 503: 'busy', 504: 'timeout' }

async function readBody(response: Response): Promise<unknown> {
  const text = await response.text()
  const body = parseJson<unknown>(text, text)
  // The backend always sends a code. Without one, this may be the error page of a gateway.
  if (!response.ok && !Object(body).code) throw new NoAnswer(response.status < 500 ? 'busy' : 'broken')
  return body
}

/** A refused picture request returns JSON or HTML. No picture starts with "{" or "<". */
async function readPicture(response: Response): Promise<unknown> {
  const text = response.clone()
  const bytes = await response.arrayBuffer()
  const isText = !response.ok || ['{', '<'].includes(String.fromCharCode(new Uint8Array(bytes)[0]))
  return isText ? readBody(text) : bytes
}

/** Messages that only say "success". They explain no failure, and after a success the page shows its own text. */
const SUCCESS_TEXT = /^([^未没不]{0,4}成功|success|ok)?[。！!]?$/i

function removeSuccessText<T>(reply: Reply<T>): Reply<T> {
  const { message } = Object(reply) as Partial<Reply>
  if (typeof message === 'string' && SUCCESS_TEXT.test(message.trim())) delete reply.message
  return reply
}

const hasSessionEnded = ({ code }: Reply) => ['401', '501'].includes(String(code))

/** Handles the codes that end the session. The caller checks every other code. */
async function send<T>(method: Method, path: string, data: Values | null, callOptions: RequestOptions): Promise<Reply<T>> {
  const options = { isWrite: method !== 'GET', ...callOptions }
  const token = getSessionToken()
  const reply = await sendWithToken<T>(token, method, path, data, options)
  const { code } = Object(reply) as Reply
  const isExpired = hasSessionEnded(Object(reply))
  if (isExpired && !options.handlesSessionEnd && token === getSessionToken()) session.onEnd(code)
  const hasChangedAccount = token !== getSessionToken()
  const isGuest = () => !session.token()
  if (isExpired && hasChangedAccount && options.retryAsGuest && isGuest()) {
    const guestReply = await sendWithToken<T>('', method, path, data, options)
    if (isGuest() && !hasSessionEnded(Object(guestReply))) return guestReply
  }
  // The user has signed out or switched accounts: the response must not reach the new account.
  if (hasChangedAccount && (token || isExpired)) throw new Cancelled(!isExpired)
  if (isExpired || code === 403) throw reply
  return reply
}

async function sendWithToken<T>(
  token: string,
  method: Method,
  path: string,
  data: Values | null,
  options: RequestOptions,
  isLastTry = false,
): Promise<Reply<T>> {
  const isFinance = options.type === 'finance'
  const credential = isFinance ? await financeHeader(path, options) : {}
  const financeToken = getStorage('auth')
  const address = (isFinance ? financeBaseUrl : baseUrl) + path
  const init: RequestInit = {
    method,
    headers: {
      ...options.header,
      'content-type': 'application/json',
      ...sessionHeader(token),
      ...credential,
      ...(String(options.operFrom) === '1' ? { operFrom: '1' } : {}),
      // A response header, without effect here. The gateway has always received it, and its CORS preflight allows it.
      'Access-Control-Allow-Origin': 'true',
    },
  }
  if (method !== 'GET' && data !== null) init.body = JSON.stringify(data)
  const target = withQuery(address, (method === 'GET' ? data : options.params) ?? {})
  const isPicture = options.responseType === 'arraybuffer'
  const attempt = async () => {
    const reply = await fetchWithTimeout(target, init, isPicture ? readPicture : readBody, options.timeout)
    // HTML is the sign-in page of a Wi-Fi network: the request never reached the backend.
    if ((method !== 'GET' || isPicture) && typeof reply === 'string' && /^\s*(<|$)/.test(reply)) throw new NoAnswer('busy')
    // Some endpoints return a plain text, but "null" is never a valid one.
    if (method !== 'GET' && reply === 'null') throw new NoAnswer('broken')
    return reply
  }
  const reply = await (options.isWrite ? attempt() : withRetries(attempt))
  // The finance platform's token has expired, and the request wasn't executed: repeat it with a new token.
  if (isFinance && financeToken && Object(reply).code === 401) {
    if (financeToken === getStorage('auth')) removeStorage('auth')
    if (options.fetchToken && !isLastTry && token === getSessionToken()) return sendWithToken(token, method, path, data, options, true)
  }
  return removeSuccessText(reply as Reply<T>)
}

const request = {
  /** A POST that only reads, so it is retried like a GET. */
  read: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) =>
    send<T>('POST', path, data, { ...options, isWrite: false }),
  get: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) => send<T>('GET', path, data, options),
  post: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) => send<T>('POST', path, data, options),
  put: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) => send<T>('PUT', path, data, options),
  del: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) => send<T>('DELETE', path, data, options),

  /** Uploads a picture; `data.id` of the response is its file id. Set `secret` for identity cards, faces and bank cards. */
  upload: (file: string, secret = false) =>
    request.uploadFile<{ id: string }>('user-center/api/common/upload', file, {
      field: 'image',
      name: 'picture.jpg',
      fields: secret ? { secretFlag: '2' } : {},
    }),

  /** Uploads a file, given as a Blob or by its local URL. */
  async uploadFile<T>(path: string, file: string | Blob, options: UploadOptions = {}): Promise<Reply<T>> {
    const { type, field = 'file', name = 'file', fields = {} } = options
    const form = new FormData()
    for (const [key, value] of Object.entries(fields)) form.append(key, value)
    form.append(field, file instanceof Blob ? file : await fetch(file).then((response) => response.blob()), name)
    const token = getSessionToken()
    const isFinance = type === 'finance'
    // No content-type: the browser sets it, with the boundary of the form.
    const init = { method: 'POST', headers: isFinance ? {} : sessionHeader(token), body: form }
    const body = await fetchWithTimeout((isFinance ? financeBaseUrl : baseUrl) + path, init, readBody, UPLOAD_TIMEOUT)
    const reply = removeSuccessText(body as Reply<T>)
    if (token !== getSessionToken()) throw new Cancelled()
    if (!isFinance && hasSessionEnded(Object(reply))) {
      session.onEnd(reply.code)
      throw token ? new Cancelled() : reply
    }
    return reply
  },

  /** Downloads a file from a URL that the backend has returned. Such URLs need no token. */
  async download(address: string): Promise<Blob> {
    const read = async (response: Response) => (response.ok ? response.blob() : undefined)
    const file = await withRetries(() => fetchWithTimeout(address, {}, read, UPLOAD_TIMEOUT))
    // A refused download returns JSON or HTML instead of the file.
    if (file instanceof Blob && file.size && !/json|html/.test(file.type)) return file
    throw new NoAnswer('busy')
  },

  /**
   * Returns a stored picture as a local URL, or as a data URL if `toPath` is false. Returns an empty text without an id, or if the
   * backend no longer has the picture, so that the user can choose another.
   */
  async showImg(id = '', toPath = true): Promise<string> {
    if (!id) return ''
    const options = { ...forGuests, responseType: 'arraybuffer' } as const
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
