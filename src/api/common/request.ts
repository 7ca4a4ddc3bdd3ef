// The only place where the app talks HTTP to its backend.
import { baseUrl, financeBaseUrl } from '@/utils/environment'
import { getStorage, removeStorage } from '@/device/storage'
import { Cancelled } from '@/utils/cancelled'
import { NoAnswer } from '@/utils/noAnswer'
import { delay } from '@/utils/delay'
import { parseJson } from '@/utils/parseJson'
import { monotonicNow } from '@/utils/monotonicNow'
import { UserError } from '@/utils/userError'

/** What every endpoint answers. The gateway gives `code` as text ("10000"), the finance platform as a number (200). */
export interface Reply<T = unknown> {
  code: string | number
  success?: boolean
  /** What there is to say; see `withoutIdleWords`. */
  message?: string
  /** A refusal seldom has any. After `isOk` it is what the endpoint promises. */
  data: T | null
}

export type Values = object

export interface RequestOptions {
  /** "finance" sends the call to the finance platform. */
  type?: 'finance'
  /** Fetches the user's token for the finance platform; see `financeOptions`. */
  fetchToken?: () => Promise<void>
  /**
   * Whether the call does something: writes, signs, sends a text message, asks for a price that binds. All but a GET do unless it
   * is said here, or by `request.read`. A question whose answer got lost is asked again by itself, a deed never.
   */
  isWrite?: boolean
  /** Becomes the query of a call that isn't a GET. */
  params?: Values
  /** See `forGuests`. */
  retryAsGuest?: boolean
  /** Whoever asks expects that the session may have ended, and tells it. */
  handlesSessionEnd?: boolean
  /** "1" adds the header `operFrom`. */
  operFrom?: string | number
  responseType?: 'arraybuffer'
  header?: Record<string, string>
  /** Milliseconds until the wait is over, for calls that take longer than others. */
  timeout?: number
}

/** How a file travels, for the places that each want it in their own way. */
interface UploadOptions {
  /** "finance": the finance platform, whose files come without a sign-in. */
  type?: 'finance'
  /** The part of the form that holds the file. */
  field?: string
  /** The file's name. */
  name?: string
  /** What stands beside the file in the form. */
  fields?: Record<string, string>
}

/** For what guests may read too: whoever's session ends with such a call gets the answer all the same. */
export const forGuests: RequestOptions = { retryAsGuest: true }

/** Asked again, a question may well be answered. */
const PASSING = ['offline', 'busy', 'dropped', 'broken']
/** How long that waits each time, in milliseconds. */
const AGAIN_AFTER = [1000, 3000]

/** For what was done: an empty answer, which comes as "null", says nothing of how it ended, and neither does any other text. */
export function assertObjectReply(reply: unknown): void {
  if (Object(reply) !== reply) throw new NoAnswer('broken')
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

const TIMEOUT = 30_000
/** A picture or a file takes its time from a field. */
const UPLOAD_TIMEOUT = 60_000

/**
 * A path with values in it, each encoded: path`user-center/api/bank/getDetail/${id}`.
 * An absent value adds nothing, those of a list are joined by commas.
 */
export function path(texts: TemplateStringsArray, ...values: unknown[]): string {
  return texts.reduce((whole, text, index) => whole + pathValue(values[index - 1]) + text)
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

/** What the calls need to know of the session, and whom they tell of its end. */
interface SessionSource {
  /** Empty while nobody is signed in. */
  token: () => string
  /** Of the first sign-in step. */
  authorizedToken: () => string
  /** "401": it has expired; "501": the enterprise has been stopped. */
  onEnd: (code: string | number) => void
}

const session: SessionSource = { token: () => '', authorizedToken: () => '', onEnd: () => {} }

/** The stores hand the session down: this layer never asks for one. */
export const connectSession = (source: Partial<SessionSource>) => Object.assign(session, source)

/** The session token, or until the account is chosen the token of the first sign-in step. */
export const getSessionToken = () => session.token() || session.authorizedToken()

function sessionHeader(token: string): Record<string, string> {
  return token ? { 'X-access-token': token } : {}
}

/**
 * Whoever is signed in is logged in to the finance platform first. Where that fails, the app's own credential is good enough
 * to look things up; nothing is done with it in the user's name.
 */
async function financeHeader(path: string, { fetchToken: logIn, isWrite: deed }: RequestOptions): Promise<Record<string, string>> {
  if (path.includes('APP_OPEN') || path.includes('warehouseReceipt/pledgeCount')) return {}
  if (logIn && session.token() && !getStorage('auth')) {
    try {
      await inTime(logIn)
    } catch (failure) {
      // What was to be done hasn't been sent: no answer to the log-in is no lost answer to the deed.
      if (deed) throw failure instanceof NoAnswer ? new UserError(failure.message, { cause: failure }) : failure
    }
  }
  return { Authorization: getStorage<string>('auth') || `Basic ${import.meta.env.VITE_FINANCE_CLIENT}` }
}

async function exchange(
  address: string,
  init: RequestInit,
  read: (response: Response) => Promise<unknown>,
  timeout = TIMEOUT,
): Promise<unknown> {
  const patience = new AbortController()
  const timer = setTimeout(() => patience.abort(), timeout)
  const isCutOff = !navigator.onLine
  try {
    const response = await fetch(address, { ...init, signal: patience.signal })
    const reason = unanswered[response.status]
    if (reason) throw new NoAnswer(reason)
    return await read(response)
  } catch (error) {
    if (error instanceof NoAnswer) throw error
    throw new NoAnswer(patience.signal.aborted ? 'timeout' : isCutOff && !navigator.onLine ? 'unsent' : 'offline', error)
  } finally {
    clearTimeout(timer)
  }
}

/** What has come to a phone that slept was true hours ago, and whoever asked for it has put the phone away. */
async function inTime<T>(ask: () => Promise<T>): Promise<T> {
  const askedAt = monotonicNow()
  const answer = await ask()
  if (monotonicNow() - askedAt > 2 * UPLOAD_TIMEOUT) throw new NoAnswer('timeout')
  return answer
}

/** A moment without signal costs a question nothing. Where there is no connection at all, `retryOnReconnect` asks again. */
async function untilAnswered<T>(question: () => Promise<T>): Promise<T> {
  const ask = () => inTime(question)
  const token = getSessionToken()
  for (const wait of AGAIN_AFTER) {
    try {
      return await ask()
    } catch (trouble) {
      if (!(trouble instanceof NoAnswer) || !PASSING.includes(trouble.reason)) throw trouble
      if (navigator.onLine) await delay(wait)
      if (!navigator.onLine || (token && token !== getSessionToken())) throw trouble
    }
  }
  return ask()
}

/**
 * Too many calls, a bad answer, nobody there, no answer in time. What the body says is the gateway's own, also where it looks like
 * a reply.
 */
const unanswered: Record<number, NoAnswer['reason'] | undefined> = { 429: 'busy', 502: 'dropped', 503: 'busy', 504: 'timeout' }

async function readBody(response: Response): Promise<unknown> {
  const text = await response.text()
  const body = parseJson<unknown>(text, text)
  // Only the code tells how a call ended. Where there is none, it may be the error page of a gateway.
  if (!response.ok && !Object(body).code) throw new NoAnswer(response.status < 500 ? 'busy' : 'broken')
  return body
}

/** A refusal comes as text also where a picture is asked for, and none begins like that. */
async function readPicture(response: Response): Promise<unknown> {
  const text = response.clone()
  const bytes = await response.arrayBuffer()
  const isText = !response.ok || ['{', '<'].includes(String.fromCharCode(new Uint8Array(bytes)[0]))
  return isText ? readBody(text) : bytes
}

/** "成功" says nothing: it is never the reason of what went wrong, and whoever succeeded is told in the words of their page. */
const IDLE_WORDS = /^([^未没不]{0,4}成功|success|ok)?[。！!]?$/i

function withoutIdleWords<T>(reply: Reply<T>): Reply<T> {
  const { message } = Object(reply) as Partial<Reply>
  if (typeof message === 'string' && IDLE_WORDS.test(message.trim())) delete reply.message
  return reply
}

const endsSession = ({ code }: Reply) => ['401', '501'].includes(String(code))

/** Some codes end the session; every other reply goes back to the caller, who checks it. */
async function send<T>(method: Method, path: string, data: Values | null, given: RequestOptions): Promise<Reply<T>> {
  const options = { deed: method !== 'GET', ...given }
  const token = getSessionToken()
  const reply = await sendAs<T>(token, method, path, data, options)
  const { code } = Object(reply) as Reply
  const ended = endsSession(Object(reply))
  if (ended && !options.handlesSessionEnd && token === getSessionToken()) session.onEnd(code)
  const late = token !== getSessionToken()
  const isGuest = () => !session.token()
  if (ended && late && options.retryAsGuest && isGuest()) {
    const answer = await sendAs<T>('', method, path, data, options)
    if (isGuest() && !endsSession(Object(answer))) return answer
  }
  // What was asked for one account never reaches the next. Whoever's session has ended has been told.
  if (late && (token || ended)) throw new Cancelled(!ended)
  if (ended || code === 403) throw reply
  return reply
}

async function sendAs<T>(
  token: string,
  method: Method,
  path: string,
  data: Values | null,
  options: RequestOptions,
  isLastTry = false,
): Promise<Reply<T>> {
  const finance = options.type === 'finance'
  const credential = finance ? await financeHeader(path, options) : {}
  const financeToken = getStorage('auth')
  const address = (finance ? financeBaseUrl : baseUrl) + path
  const init: RequestInit = {
    method,
    headers: {
      ...options.header,
      'content-type': 'application/json',
      ...sessionHeader(token),
      ...credential,
      ...(String(options.operFrom) === '1' ? { operFrom: '1' } : {}),
      // The gateway has always been sent this one and lets it through its preflight.
      'Access-Control-Allow-Origin': 'true',
    },
  }
  if (method !== 'GET' && data !== null) init.body = JSON.stringify(data)
  const target = withQuery(address, (method === 'GET' ? data : options.params) ?? {})
  const isPicture = options.responseType === 'arraybuffer'
  const attempt = async () => {
    const reply = await exchange(target, init, isPicture ? readPicture : readBody, options.timeout)
    // A wireless network answers with the page on which it wants its users to sign in: nothing has been done.
    if ((method !== 'GET' || isPicture) && typeof reply === 'string' && /^\s*(<|$)/.test(reply)) throw new NoAnswer('busy')
    // Some calls are answered by a text, but none by this one.
    if (method !== 'GET' && reply === 'null') throw new NoAnswer('broken')
    return reply
  }
  const reply = await (options.isWrite ? attempt() : untilAnswered(attempt))
  // The finance platform's token has lapsed by itself, and nothing has been done: the call goes again with another one.
  if (finance && financeToken && Object(reply).code === 401) {
    if (financeToken === getStorage('auth')) removeStorage('auth')
    if (options.fetchToken && !isLastTry && token === getSessionToken()) return sendAs(token, method, path, data, options, true)
  }
  return withoutIdleWords(reply as Reply<T>)
}

const request = {
  /** A POST that only asks. */
  read: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) =>
    send<T>('POST', path, data, { ...options, isWrite: false }),
  get: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) => send<T>('GET', path, data, options),
  post: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) => send<T>('POST', path, data, options),
  put: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) => send<T>('PUT', path, data, options),
  del: <T>(path: string, data: Values | null = {}, options: RequestOptions = {}) => send<T>('DELETE', path, data, options),

  /** Sends a picture; `data.id` of the reply is its file id. `secret` marks identity cards, faces and bank cards. */
  upload: (file: string, secret = false) =>
    request.uploadFile<{ id: string }>('user-center/api/common/upload', file, {
      field: 'image',
      name: 'picture.jpg',
      fields: secret ? { secretFlag: '2' } : {},
    }),

  /** Sends any file, given by its local address or as it is, and answers with what its place makes of it. */
  async uploadFile<T>(path: string, file: string | Blob, options: UploadOptions = {}): Promise<Reply<T>> {
    const { type, field = 'file', name = 'file', fields = {} } = options
    const form = new FormData()
    for (const [key, value] of Object.entries(fields)) form.append(key, value)
    form.append(field, file instanceof Blob ? file : await fetch(file).then((response) => response.blob()), name)
    const token = getSessionToken()
    const finance = type === 'finance'
    // The browser writes the header with the form's boundary itself.
    const init = { method: 'POST', headers: finance ? {} : sessionHeader(token), body: form }
    const answer = await exchange((finance ? financeBaseUrl : baseUrl) + path, init, readBody, UPLOAD_TIMEOUT)
    const reply = withoutIdleWords(answer as Reply<T>)
    if (token !== getSessionToken()) throw new Cancelled()
    if (!finance && endsSession(Object(reply))) {
      session.onEnd(reply.code)
      throw token ? new Cancelled() : reply
    }
    return reply
  },

  /** A file from an address that a call has given. Whoever knows such an address may read it. */
  async download(address: string): Promise<Blob> {
    const read = async (response: Response) => (response.ok ? response.blob() : undefined)
    const file = await untilAnswered(() => exchange(address, {}, read, UPLOAD_TIMEOUT))
    // A refusal comes as text, where nobody would look for it.
    if (file instanceof Blob && file.size && !/json|html/.test(file.type)) return file
    throw new NoAnswer('busy')
  },

  /**
   * A stored picture as a local address, or with `toPath` false as a data URL. Empty when there is none, or when the
   * backend has it no more: then another one can take its place.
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
