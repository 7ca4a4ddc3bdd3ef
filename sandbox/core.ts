// What every part of the sandbox stands on: worlds, answers, and the table from method and path to a handler.
import { randomBytes } from 'node:crypto'

/** All that belongs to one phone number. Each area keeps its own data in it, see `part`. */
export interface World {
  phone: string
  /** What an operator of the real backend would do next, each at its time. */
  pending: { at: number; run: () => void }[]
  /** Faults that a test asked for. */
  faults: Fault[]
}

export interface Fault {
  /** A piece of the path, or of the method before it. */
  match: string
  /** "late" waits until the test releases it; "lost" never arrives; "unheard" is carried out, but its response is lost. */
  effect: 'refuse' | 'late' | 'lost' | 'unheard'
  code?: string | number
  message?: string
  times: number
  /** Ends the delay of a "late" one. */
  release: () => void
  released: Promise<void>
}

const worlds = new Map<string, World>()

export function getWorld(phone: string): World {
  let world = worlds.get(phone)
  if (!world) worlds.set(phone, (world = { phone, pending: [], faults: [] }))
  return world
}

/** When the owner of a number left it: whoever was signed in with it has to sign in again, on every phone. */
const leftAt = new Map<string, number>()

/** The owner of a number has taken another one; everything moves along. */
export function moveWorld(world: World, phone: string): void {
  leftAt.set(world.phone, Date.now())
  worlds.delete(world.phone)
  world.phone = phone
  worlds.set(phone, world)
}

/**
 * An area's share of every world, made when it is first asked for:
 *   const cards = part(() => [{ id: '1', cardNo: '6228…' }])
 *   cards(world).push(…)
 */
export function perWorld<T>(create: (world: World) => T): (world: World) => T {
  const parts = new WeakMap<World, T>()
  return (world) => {
    let value = parts.get(world)
    if (value === undefined) parts.set(world, (value = create(world)))
    return value
  }
}

const beginnings: ((world: World) => unknown)[] = []
const begun = new WeakSet<World>()

/** A share that is there from its owner's first call on: what it is made from may be sold or pledged before anybody asks for it. */
export function perWorldFromSignIn<T>(create: (world: World) => T): (world: World) => T {
  const read = perWorld(create)
  beginnings.push(read)
  return read
}

export function initializeWorld(world: World): void {
  if (begun.has(world)) return
  begun.add(world)
  for (const make of beginnings) make(world)
}

/** Lets something happen by itself after a few seconds, as an operator would do it. A test can have it at once. */
export function schedule(world: World, seconds: number, run: () => void): void {
  world.pending.push({ at: Date.now() + seconds * 1000, run })
}

export function runPending(world: World, now = Date.now()): void {
  const due = world.pending.filter((step) => step.at <= now)
  world.pending = world.pending.filter((step) => step.at > now)
  const failures: unknown[] = []
  for (const step of due) {
    try {
      step.run()
    } catch (failure) {
      failures.push(failure)
    }
  }
  // One that fails keeps none of the others back, and is told once.
  if (failures.length) throw failures[0]
}

/** What a token says of its owner. It survives a restart of the sandbox. */
export interface Session {
  phone: string
  /** 0: only the first sign-in step is done; 1 a person, 2 an enterprise. */
  type: 0 | 1 | 2
  customerId: string
}

const ended = new Set<string>()

export function createToken(session: Session): string {
  return Buffer.from(JSON.stringify({ ...session, at: Date.now(), nonce: randomBytes(6).toString('hex') })).toString('base64url')
}

export function readToken(token: string | undefined): Session | undefined {
  if (!token || ended.has(token)) return undefined
  try {
    const { at = 0, ...session } = JSON.parse(Buffer.from(token, 'base64url').toString()) as Session & { at?: number }
    return session.phone && at > (leftAt.get(session.phone) ?? -1) ? session : undefined
  } catch {
    return undefined
  }
}

export function revokeToken(token: string): void {
  ended.add(token)
}

export interface Call<Body = Record<string, unknown>> {
  method: string
  /** Without the gateway's base; finance calls begin with "finance-platform/". */
  path: string
  /** The parts of the path that the table names with ":". */
  params: Record<string, string>
  query: Record<string, string>
  /** The JSON body; an empty object when there is none. */
  body: Body
  /** Uploaded bytes of a multipart call. */
  file?: Buffer
  fileName?: string
  headers: Record<string, string | string[] | undefined>
  token?: string
  session?: Session
  /** The caller's world; guests share one under the empty phone number. */
  world: World
}

/** An answer that isn't JSON: a page, a picture, a document. */
export class RawResponse {
  constructor(
    readonly type: string,
    readonly body: string | Buffer,
    readonly headers: Record<string, string> = {},
  ) {}
}

// Each area reads its own bodies, so the body's type is left to the handler.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Handler = (call: Call<any>) => unknown

/** "METHOD path" to a handler, or to the fixed answer itself. A path part ":id" fits any text. */
export type RouteTable = Record<string, Handler | object>

// ---- answers ----

export const ok = (data: unknown = null, message = '成功') => ({ code: '10000', success: true, message, data })
export const refuse = (message: string, code = '10001', data: unknown = null) => ({ code, success: false, message, data })
/** The finance platform's way to say yes. */
export const financeOk = (data: unknown = null) => ({ code: 200, message: '成功', data })
export const financeRefuse = (message: string, code = 500) => ({ code, message, data: null })
export const signInRequired = () => refuse('登录已过期，请重新登录', '401')

/** An area, or a part of one, that answers only who is signed in. */
export function requireSignIn(area: RouteTable): RouteTable {
  const guarded =
    (answer: Handler | object): Handler =>
    (call) => {
      if (!call.session) return signInRequired()
      return typeof answer === 'function' ? (answer as Handler)(call) : answer
    }
  return Object.fromEntries(Object.entries(area).map(([key, answer]) => [key, guarded(answer)]))
}

/** One page of a gateway list, by the `page` that the call names. */
export function paged<T>(rows: T[], body: { page?: { pageNo?: number; pageSize?: number } } = {}) {
  const { pageNo = 1, pageSize = 10 } = body.page ?? {}
  return ok({ list: rows.slice((pageNo - 1) * pageSize, pageNo * pageSize), total: rows.length, pageNo, pageSize })
}

/** Empty answers of the right shape, where the sandbox has nothing to tell. */
export const emptyList = ok([])
export const emptyPage = ok({ list: [], total: 0 })
export const emptyRecord = ok({})
export const emptyResponse = ok(null)
export const financeEmpty = {
  emptyPage: financeOk({ records: [], total: 0 }),
  emptyList: financeOk([]),
  emptyRecord: financeOk({}),
  nothing: financeOk(),
}

// ---- small things that many areas need ----

let lastId = 1_700_000_000_000_000_000n
/** Ids have 19 digits, as the real ones. */
export const newId = () => String((lastId += 7n))

const pad = (value: number) => String(value).padStart(2, '0')
/** A day relative to today, "YYYY-MM-DD". */
export function day(offset = 0): string {
  const date = new Date(Date.now() + offset * 86_400_000)
  return `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`
}
/** A moment relative to now in minutes, "YYYY-MM-DD HH:mm:ss". */
export function timestamp(minutes = 0): string {
  const date = new Date(Date.now() + minutes * 60_000)
  return `${day(minutes / 1440)} ${pad(date.getHours())}:${pad(date.getMinutes())}:${pad(date.getSeconds())}`
}
/**
 * Earlier today, when this share of what has passed of the day was over. Just after midnight that is some seconds ago, and
 * still on this day: a month's list has something on the first, too.
 */
export function earlierToday(share: number): string {
  const midnight = new Date().setHours(0, 0, 0, 0)
  return timestamp(((midnight - Date.now()) * (1 - share)) / 60_000)
}

// ---- text messages ----

const codes = new Map<string, string>()
const messages: { phone: string; text: string }[] = []

/** Sends a code to a phone; the browser shows it as the phone would. */
export function sendSmsCode(phone: string): void {
  const code = String(Math.floor(Math.random() * 900_000) + 100_000)
  codes.set(phone, code)
  sendSms(phone, `验证码${code}，5分钟内有效。如非本人操作，请忽略。`)
}
export function sendSms(phone: string, text: string): void {
  messages.push({ phone, text })
}
export const takeSmsMessages = () => messages.splice(0)
export const isSmsCodeValid = (phone: string, code: unknown) => !!code && codes.get(phone) === String(code)
export const lastSmsCode = (phone: string) => codes.get(phone)
