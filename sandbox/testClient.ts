// Sends requests to the sandbox in unit tests, without a running server.
import { IncomingMessage, ServerResponse } from 'node:http'
import { Socket } from 'node:net'
import { afterAll, beforeAll, vi } from 'vitest'
import { handleRequest } from './server'

/** Returns the response without a network connection, because that is faster. Tests send thousands of requests. */
class TestResponse extends ServerResponse {
  constructor(
    request: IncomingMessage,
    private readonly onResponse: (body: Response) => void,
  ) {
    super(request)
  }
  override end(body?: unknown): this {
    this.onResponse(new Response(body instanceof Buffer ? new Uint8Array(body) : String(body)))
    return this
  }
}

async function sendRequest(path: string, init?: RequestInit): Promise<Response> {
  const { method, headers, body } = new Request(`http://sandbox${path}`, init)
  const request = new IncomingMessage(new Socket())
  Object.assign(request, { method, url: path, headers: Object.fromEntries(headers), complete: true })
  if (body) request.push(Buffer.from(await new Response(body).arrayBuffer()))
  request.push(null)
  return new Promise((resolve, reject) => handleRequest(request, new TestResponse(request, resolve)).catch(reject))
}

/** Stops the clock, so that scheduled steps run only when the test calls `runPendingSteps`. */
export function useFixedClock(): void {
  beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'] }))
  afterAll(() => void vi.useRealTimers())
}

/** Makes `setTimeout` call its function at once, so that delayed responses don't slow the tests down. */
export function useInstantTimers(): void {
  const { setTimeout: wait } = globalThis
  beforeAll(() => void vi.stubGlobal('setTimeout', (run: () => void) => wait(run, 0)))
  afterAll(() => void vi.unstubAllGlobals())
}

export interface TestUser {
  phone: string
  token?: string
}

// `data` is `any`, because every test reads other fields of it.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type ApiResponse = { code: string; message: string; data: any }

export const callGateway = (path: string, init?: RequestInit) => sendRequest(`/gw/${path}`, init)

export async function post(path: string, body: object = {}, { token }: Partial<TestUser> = {}): Promise<ApiResponse> {
  const headers = { 'content-type': 'application/json', ...(token && { 'x-access-token': token }) }
  return (await callGateway(path, { method: 'POST', headers, body: JSON.stringify(body) })).json()
}

export const readSmsCode = async (phone: string) => (await sendRequest(`/__sandbox/code?phone=${phone}`)).text()
export const runPendingSteps = (phone: string, minutes?: number) =>
  sendRequest('/__sandbox/advance', { method: 'POST', body: JSON.stringify({ phone, minutes }) })

/** Signs the document that the signing page at this address shows. */
export const signAtAddress = (address: string) => sendRequest(address, { method: 'POST' })

export async function signInBySms(phone: string): Promise<ApiResponse> {
  await post(`user-center/api/login/sendByVis?bizCode=6&phoneNum=${phone}`)
  return post('user-base/api/external-user/login/sms', { mobile: phone, validCode: await readSmsCode(phone) })
}

export async function signIn(phone: string): Promise<TestUser> {
  const { data } = await signInBySms(phone)
  const session = await post('user-base/api/external-user/login/customerPersonal', { ...data, token: '' })
  return { phone, token: session.data.token }
}
