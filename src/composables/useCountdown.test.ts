import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useCountdown } from './useCountdown'

const page = vi.hoisted(() => ({ show: () => {}, hide: () => {}, unload: () => {} }))
vi.mock('@/navigation', () => ({
  onShow: (listener: () => void) => (page.show = listener),
  onHide: (listener: () => void) => (page.hide = listener),
  onUnload: (listener: () => void) => (page.unload = listener),
}))

const onEnd = vi.fn()
const countdown = () => effectScope().run(() => useCountdown(onEnd))!

beforeEach(() => {
  vi.useFakeTimers()
  onEnd.mockReset()
})
afterEach(() => vi.useRealTimers())

it('counts whole seconds down to the end, and says so once', () => {
  const { secondsLeft, start } = countdown()
  start(Date.now() + 2500)
  const shown = [secondsLeft.value]
  for (let tick = 0; tick < 3; tick++) {
    vi.advanceTimersToNextTimer()
    shown.push(secondsLeft.value)
  }
  expect(shown).toEqual([3, 2, 1, 0])
  vi.runAllTimers()
  expect(onEnd).toHaveBeenCalledOnce()
})

it('is right again after the phone slept', () => {
  const { secondsLeft, start } = countdown()
  start(Date.now() + 60_000)
  vi.setSystemTime(Date.now() + 40_000)
  vi.advanceTimersByTime(1000)
  expect(secondsLeft.value).toBe(19)
})

it("counts to an end in the server's time, whatever the phone's clock says", () => {
  const { parts, start } = countdown()
  start('2031-03-03 12:00:05', '2031-03-01 10:30:00')
  expect(parts.value).toEqual({ days: 2, hours: 1, minutes: 30, seconds: 5 })
})

it('rests while the page is out of sight, and ends when it is seen again', () => {
  const { start } = countdown()
  start(Date.now() + 5000)
  page.hide()
  expect(vi.getTimerCount()).toBe(0)
  vi.setSystemTime(Date.now() + 9000)
  page.show()
  expect(onEnd).toHaveBeenCalledOnce()
})

it('stays still once the page has gone, also when its times arrive late', () => {
  const { start } = countdown()
  start(Date.now() + 5000)
  page.unload()
  start(Date.now() + 5000)
  expect(vi.getTimerCount()).toBe(0)
})
