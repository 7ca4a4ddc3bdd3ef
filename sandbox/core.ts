// Types and functions that the whole sandbox uses: data by user, response formats, tokens, SMS messages.
import { randomBytes } from 'node:crypto'

/** A user of the sandbox, identified by phone number. `createOncePerUser` stores further data for each user. */
export interface User {
  phone: string
  /** The phone number at the first sign-in. It decides which sample data the user has, even after a change of number. */
  readonly firstPhone: string
  /** Steps that employees do in the real backend, such as approvals. The sandbox runs each one at its `time`, in milliseconds. */
  pendingSteps: { time: number; run: () => void }[]
  /** Faults that a test wants the user's next requests to have. */
  faults: Fault[]
}

export interface Fault {
  /** The fault applies to requests whose "METHOD path" contains this text. */
  match: string
  /** delay: the request waits until the test releases it. loseRequest, loseResponse: the connection breaks before or after processing. */
  effect: 'refuse' | 'delay' | 'loseRequest' | 'loseResponse'
  code?: string | number
  message?: string
  times: number
  /** Lets the delayed request continue. */
  release: () => void
  /** Resolves when the delayed request may continue. */
  released: Promise<void>
}

const usersByPhone = new Map<string, User>()

export function getUser(phone: string): User {
  let user = usersByPhone.get(phone)
  if (!user) usersByPhone.set(phone, (user = { phone, firstPhone: phone, pendingSteps: [], faults: [] }))
  return user
}

/** For each former phone number, when the user changed it, in milliseconds. Tokens from before that time are invalid. */
const phoneChangeTimes = new Map<string, number>()

/** The user keeps all data under the new phone number. */
export function changePhoneNumber(user: User, phone: string): void {
  phoneChangeTimes.set(user.phone, Date.now())
  usersByPhone.delete(user.phone)
  user.phone = phone
  usersByPhone.set(phone, user)
}

/**
 * Returns a function that reads one kind of data of a user. The data is created when it is read for the first time:
 *   const getCards = createOncePerUser(() => [{ id: '1', cardNo: '6228…' }])
 *   getCards(user).push(…)
 */
export function createOncePerUser<T>(create: (user: User) => T): (user: User) => T {
  const dataByUser = new WeakMap<User, T>()
  return (user) => {
    let data = dataByUser.get(user)
    if (data === undefined) dataByUser.set(user, (data = create(user)))
    return data
  }
}

const initializers: ((user: User) => unknown)[] = []
const initializedUsers = new WeakSet<User>()

/** Like `createOncePerUser`, but creates the data at the user's first request, before the user can change records that it depends on. */
export function createDataAtSignIn<T>(create: (user: User) => T): (user: User) => T {
  const getData = createOncePerUser(create)
  initializers.push(getData)
  return getData
}

export function initializeUserData(user: User): void {
  if (initializedUsers.has(user)) return
  initializedUsers.add(user)
  for (const initialize of initializers) initialize(user)
}

/** Schedules a step that an employee does in the real backend. Tests can run all scheduled steps at once. */
export function schedule(user: User, seconds: number, run: () => void): void {
  user.pendingSteps.push({ time: Date.now() + seconds * 1000, run })
}

export function runDueSteps(user: User, now = Date.now()): void {
  const dueSteps = user.pendingSteps.filter((step) => step.time <= now)
  user.pendingSteps = user.pendingSteps.filter((step) => step.time > now)
  const failures: unknown[] = []
  for (const step of dueSteps) {
    try {
      step.run()
    } catch (failure) {
      failures.push(failure)
    }
  }
  // Throw the error only now, so that a failing step doesn't stop the others.
  if (failures.length) throw failures[0]
}

/** The content of a token. The sandbox doesn't store sessions, so tokens stay valid after a restart. */
export interface Session {
  phone: string
  /** 0: must still select the person or an enterprise, 1: signed in as the person, 2: as an enterprise. */
  type: 0 | 1 | 2
  customerId: string
}

const revokedTokens = new Set<string>()

export function createToken(session: Session): string {
  return Buffer.from(JSON.stringify({ ...session, time: Date.now(), nonce: randomBytes(6).toString('hex') })).toString('base64url')
}

export function readToken(token: string | undefined): Session | undefined {
  if (!token || revokedTokens.has(token)) return undefined
  try {
    const { time = 0, ...session } = JSON.parse(Buffer.from(token, 'base64url').toString()) as Session & { time?: number }
    return session.phone && time > (phoneChangeTimes.get(session.phone) ?? -1) ? session : undefined
  } catch {
    return undefined
  }
}

export function revokeToken(token: string): void {
  revokedTokens.add(token)
}

export interface ApiRequest<Body = Record<string, unknown>> {
  method: string
  /** The path after the gateway's address. Paths of the finance platform start with "finance-platform/". */
  path: string
  /** Values of the variable path segments: `id` for ":id" in the route table. */
  params: Record<string, string>
  query: Record<string, string>
  /** The parsed JSON or form fields. An empty object if the request has no body. */
  body: Body
  /** The uploaded file of a multipart request. */
  file?: Buffer
  fileName?: string
  headers: Record<string, string | string[] | undefined>
  token?: string
  session?: Session
  /** For guests: a shared user with an empty phone number. */
  user: User
}

/** The user and the session of a request. Scheduled steps, which have no request, create a `Caller` themselves. */
export type Caller = Pick<ApiRequest, 'user' | 'session'>

/** A response that isn't JSON: a page, a picture or a document. */
export class RawResponse {
  constructor(
    readonly type: string,
    readonly body: string | Buffer,
    readonly headers: Record<string, string> = {},
  ) {}
}

// Each handler declares the type of its request's body, so this type must allow any.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Handler = (request: ApiRequest<any>) => unknown

/** Maps "METHOD path" to a handler or to a fixed response. A path segment such as ":id" matches any text. */
export type RouteTable = Record<string, Handler | object>

// ---- responses ----

export const ok = (data: unknown = null, message = '成功') => ({ code: '10000', success: true, message, data })
export const refuse = (message: string, code = '10001', data: unknown = null) => ({ code, success: false, message, data })
/** A successful response of the finance platform, which has its own format. */
export const financeOk = (data: unknown = null) => ({ code: 200, message: '成功', data })
export const financeRefuse = (message: string, code = 500) => ({ code, message, data: null })
export const refuseWithoutSignIn = () => refuse('登录已过期，请重新登录', '401')

/** Wraps a route table so that it refuses requests without a session. */
export function requireSignIn(area: RouteTable): RouteTable {
  const requireSession =
    (response: Handler | object): Handler =>
    (request) => {
      if (!request.session) return refuseWithoutSignIn()
      return typeof response === 'function' ? (response as Handler)(request) : response
    }
  return Object.fromEntries(Object.entries(area).map(([key, response]) => [key, requireSession(response)]))
}

/** A successful response with one page of `rows`. The request's body contains the page number and size. */
export function okPage<T>(rows: T[], body: { page?: { pageNo?: number; pageSize?: number } } = {}) {
  const { pageNo = 1, pageSize = 10 } = body.page ?? {}
  return ok({ list: rows.slice((pageNo - 1) * pageSize, pageNo * pageSize), total: rows.length, pageNo, pageSize })
}

/** Successful responses without data. */
export const emptyList = ok([])
export const emptyPage = ok({ list: [], total: 0 })
export const emptyRecord = ok({})
export const emptyResponse = ok(null)
export const emptyFinanceReplies = {
  emptyPage: financeOk({ records: [], total: 0 }),
  emptyList: financeOk([]),
  emptyRecord: financeOk({}),
  emptyResponse: financeOk(),
}

// ---- ids and dates ----

let lastId = 1_700_000_000_000_000_000n
/** Creates an id of 19 digits, like those of the real backend. */
export const createId = () => String((lastId += 7n))

const pad = (value: number) => String(value).padStart(2, '0')
/** Returns a date as "YYYY-MM-DD": today, or the given number of days after it. Negative numbers lead to the past. */
export function getDateFromToday(offset = 0): string {
  const date = new Date(Date.now() + offset * 86_400_000)
  return `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`
}
/** Returns a time as "YYYY-MM-DD HH:mm:ss": now, or the given number of minutes later. Negative numbers lead to the past. */
export function getTimestamp(minutes = 0): string {
  const date = new Date(Date.now() + minutes * 60_000)
  return `${getDateFromToday(minutes / 1440)} ${pad(date.getHours())}:${pad(date.getMinutes())}:${pad(date.getSeconds())}`
}
/** Returns a time today, from midnight (`share` 0) to now (`share` 1), so that the current month's lists contain the record. */
export function interpolateToday(share: number): string {
  const midnight = new Date().setHours(0, 0, 0, 0)
  return getTimestamp(((midnight - Date.now()) * (1 - share)) / 60_000)
}

// ---- text messages ----

const smsCodes = new Map<string, string>()
const smsMessages: { phone: string; text: string }[] = []

/** Sends a verification code by SMS. client/phone.js shows the SMS in the browser. */
export function sendSmsCode(phone: string): void {
  const code = String(Math.floor(Math.random() * 900_000) + 100_000)
  smsCodes.set(phone, code)
  sendSms(phone, `验证码${code}，5分钟内有效。如非本人操作，请忽略。`)
}
export function sendSms(phone: string, text: string): void {
  smsMessages.push({ phone, text })
}
export const takeSmsMessages = () => smsMessages.splice(0)
export const isSmsCodeValid = (phone: string, code: unknown) => !!code && smsCodes.get(phone) === String(code)
export const getLastSmsCode = (phone: string) => smsCodes.get(phone)
