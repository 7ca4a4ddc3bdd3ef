import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { finLoan, giveUpLoan, myLoan } from '@/api/finance'
import { getStorage, setStorage } from '@/device/storage'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { encryptForFinance } from './financeToken'

// Known answers, made with another implementation. The second text fills its block, which adds a whole one.
it.each([
  ['session-token', 'a7E16IsajhDmZa0RR6KidA=='],
  ['0123456789abcdef', 'w4NOq+up0fvfUkKI04vSpN/sG9AwVTaK6xMS1hnjtBQ='],
])('encrypts %s as the finance platform expects it', async (text, cipher) => {
  expect(await encryptForFinance(text, 'SANDBOXKEY000001', '1000000000000001')).toBe(cipher)
})

/** What the platform was asked, and by whom. */
let calls: string[]
let granted: object
beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  useUserStore().keepSession({ token: 'session' })
  calls = []
  granted = { code: 200, access_token: 'new' }
  vi.stubGlobal('fetch', async (url: string, { headers }: { headers: Record<string, string> }) => {
    const [path] = url.replace('/gw/finance-platform/', '').split('?')
    calls.push(`${path} ${headers.Authorization.replace(/^Basic .*/, 'app')}`)
    const reply = path === 'oauth/token' ? granted : { code: headers.Authorization === 'Bearer old' ? 401 : 200, message: '凭证已过期' }
    return new Response(JSON.stringify(reply))
  })
})

const apply = () => finLoan({} as Parameters<typeof finLoan>[0])

it('sends a loan whose session has lapsed once more, in the name of the user', async () => {
  setStorage('auth', 'Bearer old')
  expect(await apply()).toMatchObject({ code: 200 })
  expect(calls).toEqual(['api/finLoan Bearer old', 'oauth/token app', 'api/finLoan Bearer new'])
})

it('does nothing with the credential of the app, which only looks things up', async () => {
  granted = { code: 500, message: '系统维护中' }
  await expect(apply()).rejects.toThrow('系统维护中')
  await expect(giveUpLoan('7')).rejects.toThrow('系统维护中')
  await myLoan('9')
  expect(calls).toEqual(['oauth/token app', 'oauth/token app', 'oauth/token app', 'api/finLoan/myLoan app'])
})

it('applies for nothing any more when the phone slept while it logged in', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async () => {
    vi.setSystemTime(Date.now() + 14 * 3_600_000)
    throw new TypeError('no signal')
  })
  await expect(apply()).rejects.toThrow('没有等到回复')
  vi.useRealTimers()
  expect(calls).toEqual(['oauth/token app'])
})

it('takes no token for whoever has signed in meanwhile in another tab', async () => {
  setStorage('token', 'of the other tab')
  await expect(apply()).rejects.toThrow(Cancelled)
  expect(getStorage('auth')).toBe('')
})

it('asks nobody to log in who is a guest', async () => {
  useUserStore().token = ''
  await myLoan('')
  expect(calls).toEqual(['api/finLoan/myLoan app'])
})
