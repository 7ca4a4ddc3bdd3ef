import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { Cancelled } from '@/utils/cancelled'
import { usePolling } from './usePolling'

const page = vi.hoisted(() => ({ show: () => {}, hide: () => {}, unload: () => {} }))
vi.mock('@/navigation', () => ({
  onShow: (listener: () => void) => (page.show = listener),
  onHide: (listener: () => void) => (page.hide = listener),
  onUnload: (listener: () => void) => (page.unload = listener),
}))

const polling = () => effectScope().run(usePolling)!
const after = (milliseconds: number, answer = '') => new Promise<string>((resolve) => setTimeout(resolve, milliseconds, answer))

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

it('asks one question at a time, until there is an answer', async () => {
  const ask = vi.fn(() => after(3000, ask.mock.calls.length === 3 ? 'ready' : ''))
  const answer = polling().poll(ask)
  await vi.advanceTimersByTimeAsync(3900)
  expect(ask).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(30_000)
  await expect(answer).resolves.toBe('ready')
  expect(ask).toHaveBeenCalledTimes(3)
})

it.each([
  ['takes an answer that comes after the limit', 'ready', 'ready'],
  ['gives up on an empty one', '', undefined],
])('%s', async (_case, reply, result) => {
  const ask = vi.fn(() => after(5001, reply))
  const answer = polling().poll(ask, { limit: 5000 })
  await vi.advanceTimersByTimeAsync(20_000)
  await expect(answer).resolves.toBe(result)
  expect(ask).toHaveBeenCalledOnce()
})

it('ends at once when the page goes, and asks nothing afterwards', async () => {
  const ask = vi.fn(() => after(10_000))
  const { poll } = polling()
  const answer = poll(ask)
  page.unload()
  await expect(answer).rejects.toBeInstanceOf(Cancelled)
  await expect(poll(ask)).rejects.toBeInstanceOf(Cancelled)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(ask).toHaveBeenCalledOnce()
})

it('rests while the page is out of sight', async () => {
  const ask = vi.fn(() => after(0, ask.mock.calls.length === 2 ? 'ready' : ''))
  const answer = polling().poll(ask)
  page.hide()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(ask).toHaveBeenCalledOnce()
  page.show()
  await vi.advanceTimersByTimeAsync(0)
  await expect(answer).resolves.toBe('ready')
})

it('tells of a question that fails after a rest', async () => {
  const ask = vi.fn().mockResolvedValueOnce('').mockRejectedValue(new Error('offline'))
  const answer = expect(polling().poll(ask)).rejects.toThrow('offline')
  page.hide()
  await vi.advanceTimersByTimeAsync(60_000)
  page.show()
  await answer
})
