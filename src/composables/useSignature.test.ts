/*
 * Checks that `useSignature` starts a signature only once and that it polls for the signing URL
 * until there is one or the tries run out. The replies are built here, and fake timers skip the
 * pauses between requests.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Reply } from '@/api/common/request'
import { useSignature } from './useSignature'
import type { SigningRequests } from './useSignature'

vi.mock('@/navigation')

const accepted = (data: unknown = null): Reply => ({ code: '10000', message: '成功', data })
const refused: Reply = { code: '10001', message: '合同正在生成', data: null }
const createSignature = (calls: SigningRequests) => effectScope().run(() => useSignature(calls))!

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

it('starts the signature once, even if the page is shown several times', async () => {
  const startSigning = vi.fn(async () => accepted())
  startSigning.mockResolvedValueOnce(refused)
  const { ensureStarted } = createSignature({ startSigning })
  // The refusal throws before `isStarted` is set, so the second call sends a request again. The
  // third returns early, which makes two requests in all.
  await expect(ensureStarted()).rejects.toThrow('合同正在生成')
  await ensureStarted()
  await ensureStarted()
  expect(startSigning).toHaveBeenCalledTimes(2)
})

// With three tries, the third reply is final even without a URL, so the fourth reply in the second
// case is never fetched.
it.each<[string, Reply[], number, string]>([
  ['the URL that exists after some requests', [accepted(), refused, accepted('https://sign')], 3, 'https://sign'],
  ['the last error message after all tries', [accepted(), accepted(), refused, accepted('https://sign')], 3, '合同正在生成'],
  ['no error text if a successful reply has no URL', [accepted()], 1, ''],
])('returns %s', async (_, replies, maxUrlRequests, result) => {
  const fetchSigningUrl = vi.fn(async () => replies[fetchSigningUrl.mock.calls.length - 1])
  // Turning an error into its message lets one expectation cover both outcomes, and handles a
  // rejection that occurs while the timers advance.
  const found = createSignature({ fetchSigningUrl, maxUrlRequests })
    .awaitSigningUrl()
    .catch((error) => error.message)
  await vi.advanceTimersByTimeAsync(10_000)
  expect([await found, fetchSigningUrl.mock.calls.length]).toEqual([result, Math.min(maxUrlRequests, 3)])
})
