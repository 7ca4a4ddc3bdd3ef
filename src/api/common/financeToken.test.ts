/*
 * Runs the finance calls through the real request code against a fake `fetch`, to check when a
 * user token is fetched and what happens if that fails. Before each test, storage and store start
 * again with a signed-in session. The fake records path and credential in `requests`, and answers
 * token requests with `tokenReply`, which a test can replace before its calls.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { finLoan, giveUpLoan, myLoan } from '@/api/finance'
import { getStorage, setStorage } from '@/device/storage'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { encryptForFinance } from './financeToken'

// Expected values from another AES implementation. The second text fills its block exactly, so padding adds a whole block.
it.each([
  ['session-token', 'a7E16IsajhDmZa0RR6KidA=='],
  ['0123456789abcdef', 'w4NOq+up0fvfUkKI04vSpN/sG9AwVTaK6xMS1hnjtBQ='],
])('encrypts %s as the finance platform expects it', async (text, cipher) => {
  expect(await encryptForFinance(text, 'SANDBOXKEY000001', '1000000000000001')).toBe(cipher)
})

/** Sent requests: path and credential. "app" is the app's own credential. */
let requests: string[]
let tokenReply: object
beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  useUserStore().storeSession({ token: 'session' })
  requests = []
  tokenReply = { code: 200, access_token: 'new' }
  vi.stubGlobal('fetch', async (url: string, { headers }: { headers: Record<string, string> }) => {
    const [path] = url.replace('/gw/finance-platform/', '').split('?')
    requests.push(`${path} ${headers.Authorization.replace(/^Basic .*/, 'app')}`)
    // An expired token is reported as code 401 in the body, while the response itself has HTTP
    // status 200.
    const reply = path === 'oauth/token' ? tokenReply : { code: headers.Authorization === 'Bearer old' ? 401 : 200, message: '凭证已过期' }
    return new Response(JSON.stringify(reply))
  })
})

const apply = () => finLoan({} as Parameters<typeof finLoan>[0])

it('repeats a loan application with a new token if the old one has expired', async () => {
  setStorage('auth', 'Bearer old')
  expect(await apply()).toMatchObject({ code: 200 })
  expect(requests).toEqual(['api/finLoan Bearer old', 'oauth/token app', 'api/finLoan Bearer new'])
})

it('uses the app’s own credential only for read requests', async () => {
  tokenReply = { code: 500, message: '系统维护中' }
  await expect(apply()).rejects.toThrow('系统维护中')
  await expect(giveUpLoan('7')).rejects.toThrow('系统维护中')
  await myLoan('9')
  // A failed log-in isn't remembered: three calls make three token requests. The last entry is
  // `myLoan` itself.
  expect(requests).toEqual(['oauth/token app', 'oauth/token app', 'oauth/token app', 'api/finLoan/myLoan app'])
})

it('doesn’t send the loan application if the phone was asleep during the log-in', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  // This first attempt throws without being recorded, so the one entry expected below is the
  // repeated token request, sent after the clock has jumped 14 hours.
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async () => {
    vi.setSystemTime(Date.now() + 14 * 3_600_000)
    throw new TypeError('no signal')
  })
  await expect(apply()).rejects.toThrow('没有等到回复')
  vi.useRealTimers()
  expect(requests).toEqual(['oauth/token app'])
})

it('stores no token if another user has signed in in another tab', async () => {
  // The store still holds "session", so the two tokens differ when the reply arrives, and the new
  // finance token is dropped.
  setStorage('token', 'of the other tab')
  await expect(apply()).rejects.toThrow(Cancelled)
  expect(getStorage('auth')).toBe('')
})

it('requests no token for a guest', async () => {
  useUserStore().token = ''
  await myLoan('')
  expect(requests).toEqual(['api/finLoan/myLoan app'])
})
