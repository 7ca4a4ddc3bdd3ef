// A sandbox for tests, and what the app's first calls to it are.
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, vi } from 'vitest'
import { answer } from './server'

const server = createServer((request, response) => void answer(request, response))
// On a busy machine it would close a connection while the next call is on its way.
server.keepAliveTimeout = 0
let host = ''

/** Its clock stands still: on a busy machine what only `advance` should do would happen by itself between two calls. */
export function useSandbox(): void {
  beforeAll(async () => {
    vi.useFakeTimers({ toFake: ['Date'] })
    await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
    host = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  })
  afterAll(() => {
    vi.useRealTimers()
    server.close()
  })
}

export interface Person {
  phone: string
  token?: string
}

// Each test reads the fields that it checks.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Answer = { code: string; message: string; data: any }

/** Any call to the gateway. */
export const call = (path: string, init?: RequestInit) => fetch(`${host}/gw/${path}`, init)

export async function post(path: string, body: object = {}, { token }: Partial<Person> = {}): Promise<Answer> {
  const headers = { 'content-type': 'application/json', ...(token && { 'x-access-token': token }) }
  return (await call(path, { method: 'POST', headers, body: JSON.stringify(body) })).json()
}

export const codeSentTo = async (phone: string) => (await fetch(`${host}/__sandbox/code?phone=${phone}`)).text()
export const advance = (phone: string) => fetch(`${host}/__sandbox/advance`, { method: 'POST', body: JSON.stringify({ phone }) })

/** Signs at the address that a signing call has answered with. */
export const signOn = (address: string) => fetch(host + address, { method: 'POST' })

export async function firstStep(phone: string): Promise<Answer> {
  await post(`user-center/api/login/sendByVis?bizCode=6&phoneNum=${phone}`)
  return post('user-base/api/external-user/login/sms', { mobile: phone, validCode: await codeSentTo(phone) })
}

export async function signIn(phone: string): Promise<Person> {
  const { data } = await firstStep(phone)
  const session = await post('user-base/api/external-user/login/customerPersonal', { ...data, token: '' })
  return { phone, token: session.data.token }
}
