/*
 * Runs countdowns on a fake clock and fires page events by hand. Creating a countdown registers
 * its listeners with the mocked navigation module, which stores them in `page`, so a test must
 * create the countdown before it calls `page.hide()`, for example.
 */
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
/**
 * `onScopeDispose` needs an active effect scope, which a component would otherwise provide.
 */
const createCountdown = () => effectScope().run(() => useCountdown(onEnd))!

beforeEach(() => {
  vi.useFakeTimers()
  onEnd.mockReset()
})
afterEach(() => vi.useRealTimers())

it('counts down in whole seconds, and calls onEnd once', () => {
  const { secondsLeft, countDownTo } = createCountdown()
  // Seconds are rounded up, so 2500 ms shows 3. The first timer waits 500 ms, the later ones 1000
  // ms.
  countDownTo(Date.now() + 2500)
  const shown = [secondsLeft.value]
  for (let tick = 0; tick < 3; tick++) {
    vi.advanceTimersToNextTimer()
    shown.push(secondsLeft.value)
  }
  expect(shown).toEqual([3, 2, 1, 0])
  vi.runAllTimers()
  expect(onEnd).toHaveBeenCalledOnce()
})

it('shows the correct time after the phone slept', () => {
  const { secondsLeft, countDownTo } = createCountdown()
  countDownTo(Date.now() + 60_000)
  // Moves the clock without firing timers, as sleep does: 60 - 40 - 1 = 19.
  vi.setSystemTime(Date.now() + 40_000)
  vi.advanceTimersByTime(1000)
  expect(secondsLeft.value).toBe(19)
})

it("counts down to a server time even if the phone's clock is wrong", () => {
  const { timeLeft, countDownTo } = createCountdown()
  countDownTo('2031-03-03 12:00:05', '2031-03-01 10:30:00')
  expect(timeLeft.value).toEqual({ days: 2, hours: 1, minutes: 30, seconds: 5 })
})

it('pauses while the page is hidden, and calls onEnd when the page is shown after the end time', () => {
  const { countDownTo } = createCountdown()
  countDownTo(Date.now() + 5000)
  page.hide()
  expect(vi.getTimerCount()).toBe(0)
  vi.setSystemTime(Date.now() + 9000)
  // Hiding cleared the timer but kept the end time, so this tick finds no time left.
  page.show()
  expect(onEnd).toHaveBeenCalledOnce()
})

it('stops when the page closes, and doesn’t start afterwards', () => {
  const { countDownTo } = createCountdown()
  countDownTo(Date.now() + 5000)
  page.unload()
  countDownTo(Date.now() + 5000)
  expect(vi.getTimerCount()).toBe(0)
})
