/*
 * Drives `usePolling` with fake timers and hand-fired page events, and checks when it sends, waits
 * and settles. The mocked navigation module hands the registered listeners to `page`, so a test
 * hides, shows or closes the page by calling them. `poll` sends its first request synchronously,
 * so an event fired right after it meets a request that is already running.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { Cancelled } from '@/utils/cancelled'
import { usePolling } from './usePolling'

/**
 * A new `usePolling` overwrites these listeners, so an event reaches only the instance created
 * last.
 */
const page = vi.hoisted(() => ({ show: () => {}, hide: () => {}, unload: () => {} }))
vi.mock('@/navigation', () => ({
  onShow: (listener: () => void) => (page.show = listener),
  onHide: (listener: () => void) => (page.hide = listener),
  onUnload: (listener: () => void) => (page.unload = listener),
}))

const createPolling = () => effectScope().run(usePolling)!
const resolveAfter = (milliseconds: number, result = '') => new Promise<string>((resolve) => setTimeout(resolve, milliseconds, result))

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

it('sends one request at a time, until one returns a result', async () => {
  const sendRequest = vi.fn(() => resolveAfter(3000, sendRequest.mock.calls.length === 3 ? 'ready' : ''))
  const received = createPolling().poll(sendRequest)
  // Requests start at 0, 4000 and 8000 ms: 3000 ms for a response plus the default pause of 1000
  // ms.
  await vi.advanceTimersByTimeAsync(3900)
  expect(sendRequest).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(30_000)
  await expect(received).resolves.toBe('ready')
  expect(sendRequest).toHaveBeenCalledTimes(3)
})

it.each([
  ['returns a result that arrives after the time limit', 'ready', 'ready'],
  ['stops after an empty response that arrives after the time limit', '', undefined],
])('%s', async (_case, reply, result) => {
  // The response comes 1 ms after the limit, which is compared only once a response is there.
  const sendRequest = vi.fn(() => resolveAfter(5001, reply))
  const received = createPolling().poll(sendRequest, { timeLimit: 5000 })
  await vi.advanceTimersByTimeAsync(20_000)
  await expect(received).resolves.toBe(result)
  expect(sendRequest).toHaveBeenCalledOnce()
})

it('stops at once when the page closes, and sends nothing afterwards', async () => {
  const sendRequest = vi.fn(() => resolveAfter(10_000))
  const { poll } = createPolling()
  const received = poll(sendRequest)
  page.unload()
  await expect(received).rejects.toBeInstanceOf(Cancelled)
  await expect(poll(sendRequest)).rejects.toBeInstanceOf(Cancelled)
  // The response to the first request still arrives after 10 s, but finds `isStopped` set and
  // schedules nothing.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sendRequest).toHaveBeenCalledOnce()
})

it('pauses while the page is hidden', async () => {
  const sendRequest = vi.fn(() => resolveAfter(0, sendRequest.mock.calls.length === 2 ? 'ready' : ''))
  const received = createPolling().poll(sendRequest)
  page.hide()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sendRequest).toHaveBeenCalledOnce()
  // The timer has fired while the page was hidden and stored `run` in `resume`, which this event
  // calls.
  page.show()
  await vi.advanceTimersByTimeAsync(0)
  await expect(received).resolves.toBe('ready')
})

it('rejects if a request fails after a pause', async () => {
  const sendRequest = vi.fn().mockResolvedValueOnce('').mockRejectedValue(new Error('offline'))
  // Attached before the timers run, so that the rejection already has a handler.
  const received = expect(createPolling().poll(sendRequest)).rejects.toThrow('offline')
  page.hide()
  await vi.advanceTimersByTimeAsync(60_000)
  page.show()
  await received
})
