// The sandbox's shared types and functions: each user's data, response formats, tokens, SMS messages.
import { randomBytes } from 'node:crypto'

/** The owner of one phone number. Each area stores data of its own for this user, see `perUser`. */
export interface User {
  phone: string
  /** Scheduled steps that employees do in the real backend, such as approvals. `at` is a time in milliseconds. */
  pendingSteps: { time: number; run: () => void }[]
  /** Faults that a test has requested for the next requests. */
  faults: Fault[]
}

export interface Fault {
  /** The fault applies to requests whose "METHOD path" contains this text. */
  match: string
  /** delay: the request waits until the test releases it. loseRequest, loseResponse: the connection breaks before or after it is processed. */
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
  if (!user) usersByPhone.set(phone, (user = { phone, pendingSteps: [], faults: [] }))
  return user
}

/** When a user changed a phone number, in milliseconds. Older tokens for that number are invalid. */
const phoneChangeTimes = new Map<string, number>()

/** Moves all data to the user's new phone number. */
export function changePhoneNumber(user: User, phone: string): void {
  phoneChangeTimes.set(user.phone, Date.now())
  usersByPhone.delete(user.phone)
  user.phone = phone
  usersByPhone.set(phone, user)
}

/**
 * Returns a function that reads one kind of data of a user. The data is created when it is read for the first time:
 *   const cardsOf = perUser(() => [{ id: '1', cardNo: '6228…' }])
 *   cardsOf(user).push(…)
 */
export function perUser<T>(create: (user: User) => T): (user: User) => T {
  const dataByUser = new WeakMap<User, T>()
  return (user) => {
    let data = dataByUser.get(user)
    if (data === undefined) dataByUser.set(user, (data = create(user)))
    return data
  }
}

const initializers: ((user: User) => unknown)[] = []
const initializedUsers = new WeakSet<User>()

/** Like `perUser`, but creates the data at the user's first request, before other requests can change the data that it is based on. */
export function perUserFromSignIn<T>(create: (user: User) => T): (user: User) => T {
  const read = perUser(create)
  initializers.push(read)
  return read
}

export function initializeUserData(user: User): void {
  if (initializedUsers.has(user)) return
  initializedUsers.add(user)
  for (const initialize of initializers) initialize(user)
}

/** Runs a function after some seconds, in place of an employee. Tests can run all scheduled steps at once. */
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
  // A failing step doesn't stop the others. Its error is thrown once.
  if (failures.length) throw failures[0]
}

/** The content of a token. The token holds all of it, so sessions survive a restart of the sandbox. */
export interface Session {
  phone: string
  /** 0 after the first sign-in step, 1 signed in as a person, 2 as an enterprise. */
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
  /** Without the gateway's base address. Finance requests start with "finance-platform/". */
  path: string
  /** The path's variable parts, such as `id` for ":id" in the route table. */
  params: Record<string, string>
  query: Record<string, string>
  /** The JSON body; an empty object when there is none. */
  body: Body
  /** The uploaded file of a multipart request. */
  file?: Buffer
  fileName?: string
  headers: Record<string, string | string[] | undefined>
  token?: string
  session?: Session
  /** Guests share one user with an empty phone number. */
  user: User
}

/** The signed-in user. Functions that also run without a request take this. */
export type Caller = Pick<ApiRequest, 'user' | 'session'>

/** A response that isn't JSON: a page, a picture or a document. */
export class RawResponse {
  constructor(
    readonly type: string,
    readonly body: string | Buffer,
    readonly headers: Record<string, string> = {},
  ) {}
}

// Each handler declares the type of its own body.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Handler = (request: ApiRequest<any>) => unknown

/** Maps "METHOD path" to a handler or to a fixed response. ":id" in a path matches any text. */
export type RouteTable = Record<string, Handler | object>

// ---- responses ----

export const ok = (data: unknown = null, message = '成功') => ({ code: '10000', success: true, message, data })
export const refuse = (message: string, code = '10001', data: unknown = null) => ({ code, success: false, message, data })
/** A successful response of the finance platform, which has its own format. */
export const financeOk = (data: unknown = null) => ({ code: 200, message: '成功', data })
export const financeRefuse = (message: string, code = 500) => ({ code, message, data: null })
export const signInRequired = () => refuse('登录已过期，请重新登录', '401')

/** Wraps a route table so that it refuses requests without a session. */
export function requireSignIn(area: RouteTable): RouteTable {
  const requireSession =
    (response: Handler | object): Handler =>
    (request) => {
      if (!request.session) return signInRequired()
      return typeof response === 'function' ? (response as Handler)(request) : response
    }
  return Object.fromEntries(Object.entries(area).map(([key, response]) => [key, requireSession(response)]))
}

/** The page of a list that the request's body asks for, in the gateway's format. */
export function okPage<T>(rows: T[], body: { page?: { pageNo?: number; pageSize?: number } } = {}) {
  const { pageNo = 1, pageSize = 10 } = body.page ?? {}
  return ok({ list: rows.slice((pageNo - 1) * pageSize, pageNo * pageSize), total: rows.length, pageNo, pageSize })
}

/** Empty responses in the formats that the app expects. */
export const emptyList = ok([])
export const emptyPage = ok({ list: [], total: 0 })
export const emptyRecord = ok({})
export const emptyResponse = ok(null)
export const financeEmpty = {
  emptyPage: financeOk({ records: [], total: 0 }),
  emptyList: financeOk([]),
  emptyRecord: financeOk({}),
  emptyResponse: financeOk(),
}

// ---- ids and dates ----

let lastId = 1_700_000_000_000_000_000n
/** 19 digits, like the real backend's ids. */
export const newId = () => String((lastId += 7n))

const pad = (value: number) => String(value).padStart(2, '0')
/** The date some days from today, or before it if the offset is negative: "YYYY-MM-DD". */
export function dateFromToday(offset = 0): string {
  const date = new Date(Date.now() + offset * 86_400_000)
  return `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`
}
/** The time some minutes from now, or before it if the number is negative: "YYYY-MM-DD HH:mm:ss". */
export function timestamp(minutes = 0): string {
  const date = new Date(Date.now() + minutes * 60_000)
  return `${dateFromToday(minutes / 1440)} ${pad(date.getHours())}:${pad(date.getMinutes())}:${pad(date.getSeconds())}`
}
/**
 * A time between midnight (`share` 0) and now (`share` 1). It is always on today's date, so that a month's list isn't empty
 * on the first day.
 */
export function earlierToday(share: number): string {
  const midnight = new Date().setHours(0, 0, 0, 0)
  return timestamp(((midnight - Date.now()) * (1 - share)) / 60_000)
}

// ---- text messages ----

const smsCodes = new Map<string, string>()
const smsMessages: { phone: string; text: string }[] = []

/** Sends a verification code by SMS. The browser shows it like a message on the phone. */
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
