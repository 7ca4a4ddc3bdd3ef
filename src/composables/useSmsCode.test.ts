/*
 * Checks when `useSmsCode` lets a user request another code: during a request, during and after
 * the countdown, in a new instance, and after a failure. Instances share the times stored per
 * purpose and phone number, but each has its own countdown and sending state. Those stored times
 * also outlast a test, so each test sends to a phone number of its own.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { announce, toast } from '@/utils/feedback'
import { useSmsCode } from './useSmsCode'

vi.mock('@/navigation', () => ({ onShow: () => {}, onHide: () => {}, onUnload: () => {} }))
// `sendCode` uses what `withSpinner` returns as the reply, so the mock must pass on the task's
// result.
vi.mock('@/utils/feedback', () => ({ announce: vi.fn(), toast: vi.fn(), withSpinner: (task: () => unknown) => task() }))

const send = vi.fn()
const createReply = (code: string, message = '') => ({ code, success: code === '10000', message, data: null })
/**
 * Purpose 7, and 30 seconds between codes.
 */
const createSmsCode = () => effectScope().run(() => useSmsCode(send, 7, 30))!

beforeEach(() => {
  vi.useFakeTimers()
  send.mockReset().mockResolvedValue(createReply('10000'))
})

it('sends the next code only after the countdown or a reset', async () => {
  const { secondsLeft, sendCode, resetCountdown } = createSmsCode()
  // Two taps before the response, one after it.
  expect(await Promise.all([sendCode('13900000000'), sendCode('13900000000')])).toEqual([true, false])
  expect(secondsLeft.value).toBe(30)
  // The request is over, so now the countdown refuses the tap, no longer `isSending`.
  expect(await sendCode('13900000000')).toBe(false)
  expect(send.mock.calls).toEqual([[{ bizCode: 7, phoneNum: '13900000000' }]])

  vi.advanceTimersByTime(30_000)
  expect(await sendCode('13900000000')).toBe(true)
  resetCountdown()
  expect(secondsLeft.value).toBe(0)
  expect(await sendCode('13900000000')).toBe(true)
  // Only the countdown that ended by itself is announced, not the reset.
  expect(announce).toHaveBeenCalledTimes(1)
})

it('continues the countdown of the same number after a sheet was closed and opened again', async () => {
  const { sendCode } = createSmsCode()
  await sendCode('13700000000')
  vi.advanceTimersByTime(10_000)
  const reopened = createSmsCode()
  // No code was sent to this number, so there is no stored time and the countdown stays at 0. The
  // other number has 30 - 10 = 20 seconds left.
  reopened.resumeCountdown('13800000000')
  expect(reopened.secondsLeft.value).toBe(0)
  reopened.resumeCountdown('13700000000')
  expect(reopened.secondsLeft.value).toBe(20)
  reopened.resetCountdown()
  // The reset has deleted the stored time, so there is nothing left to continue.
  reopened.resumeCountdown('13700000000')
  expect(reopened.secondsLeft.value).toBe(0)
})

it('continues the countdown when the number is entered again, but another instance can still send a code', async () => {
  await createSmsCode().sendCode('13500000000')
  const phone = ref('')
  const { secondsLeft } = effectScope().run(() => useSmsCode(send, 7, 30, () => phone.value))!
  phone.value = '13500000000'
  // The watcher on the phone number runs only when Vue flushes its queue, so the countdown isn't
  // set before this.
  await nextTick()
  expect(secondsLeft.value).toBe(30)
  phone.value = '13500000001'
  await nextTick()
  // These are the seconds of the first number: while a countdown runs, the watcher ignores a new
  // one.
  expect(secondsLeft.value).toBe(30)

  // `sendCode` looks only at its own instance's countdown, not at the stored time.
  expect(await createSmsCode().sendCode('13500000000')).toBe(true)
  expect(send).toHaveBeenCalledTimes(2)
})

it('doesn’t extend the countdown if the phone’s clock is set back', async () => {
  const { secondsLeft, sendCode } = createSmsCode()
  await sendCode('13600000000')
  // Moves the date back by an hour without affecting the timers. The stored time comes from
  // `monotonicNow`, so 30 - 10 = 20 seconds remain.
  vi.setSystemTime(Date.now() - 3_600_000)
  vi.advanceTimersByTime(10_000)
  expect(secondsLeft.value).toBe(20)
  const reopened = createSmsCode()
  reopened.resumeCountdown('13600000000')
  expect(reopened.secondsLeft.value).toBe(20)
})

it('allows a retry at once after a refusal or a lost response', async () => {
  const { secondsLeft, sendCode } = createSmsCode()
  send.mockResolvedValueOnce(createReply('10001', '发送过于频繁')).mockRejectedValueOnce(new Error('lost'))
  expect(await sendCode('13400000000')).toBe(false)
  expect(toast).toHaveBeenCalledWith('发送过于频繁')
  // The error reaches the caller, but `finally` clears `isSending` first. Without that, the next
  // call would return false.
  await expect(sendCode('13400000000')).rejects.toThrow('lost')
  expect(secondsLeft.value).toBe(0)
  expect(await sendCode('13400000000')).toBe(true)
})
