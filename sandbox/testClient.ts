// A sandbox for tests, and what the app's first calls to it are.
import { IncomingMessage, ServerResponse } from 'node:http'
import { Socket } from 'node:net'
import { afterAll, beforeAll, vi } from 'vitest'
import { answer } from './server'

/** Tests make thousands of calls: none of them needs a connection. */
class Answered extends ServerResponse {
  constructor(
    request: IncomingMessage,
    private readonly hear: (body: Response) => void,
  ) {
    super(request)
  }
  override end(body?: unknown): this {
    this.hear(new Response(body instanceof Buffer ? new Uint8Array(body) : String(body)))
    return this
  }
}

async function ask(path: string, init?: RequestInit): Promise<Response> {
  const { method, headers, body } = new Request(`http://sandbox${path}`, init)
  const request = new IncomingMessage(new Socket())
  Object.assign(request, { method, url: path, headers: Object.fromEntries(headers), complete: true })
  if (body) request.push(Buffer.from(await new Response(body).arrayBuffer()))
  request.push(null)
  return new Promise((hear, fail) => answer(request, new Answered(request, hear)).catch(fail))
}

/** Its clock stands still: on a busy machine what only `advance` should do would happen by itself between two calls. */
export function useFixedClock(): void {
  beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'] }))
  afterAll(() => void vi.useRealTimers())
}

/** Answers that take their time come at once. */
export function useInstantTimers(): void {
  const { setTimeout: wait } = globalThis
  beforeAll(() => void vi.stubGlobal('setTimeout', (run: () => void) => wait(run, 0)))
  afterAll(() => void vi.unstubAllGlobals())
}

export interface TestUser {
  phone: string
  token?: string
}

// Each test reads the fields that it checks.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type ApiResponse = { code: string; message: string; data: any }

/** Any call to the gateway. */
export const callGateway = (path: string, init?: RequestInit) => ask(`/gw/${path}`, init)

export async function post(path: string, body: object = {}, { token }: Partial<TestUser> = {}): Promise<ApiResponse> {
  const headers = { 'content-type': 'application/json', ...(token && { 'x-access-token': token }) }
  return (await callGateway(path, { method: 'POST', headers, body: JSON.stringify(body) })).json()
}

export const readSmsCode = async (phone: string) => (await ask(`/__sandbox/code?phone=${phone}`)).text()
export const runPendingSteps = (phone: string, minutes?: number) =>
  ask('/__sandbox/advance', { method: 'POST', body: JSON.stringify({ phone, minutes }) })

/** Signs at the address that a signing call has answered with. */
export const signAtAddress = (address: string) => ask(address, { method: 'POST' })

export async function signInFirstStep(phone: string): Promise<ApiResponse> {
  await post(`user-center/api/login/sendByVis?bizCode=6&phoneNum=${phone}`)
  return post('user-base/api/external-user/login/sms', { mobile: phone, validCode: await readSmsCode(phone) })
}

export async function signIn(phone: string): Promise<TestUser> {
  const { data } = await signInFirstStep(phone)
  const session = await post('user-base/api/external-user/login/customerPersonal', { ...data, token: '' })
  return { phone, token: session.data.token }
}
