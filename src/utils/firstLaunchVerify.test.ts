/*
 * Tests that the daily prompt counts as due until it was answered today, with a fixed clock and
 * the stored day in `localStorage`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { firstLaunchVerify, markLaunchPromptAnswered } from './firstLaunchVerify'

beforeEach(() => {
  localStorage.clear()
  // Months count from 0, so this is 1 March 2026, 8:00 in local time.
  vi.useFakeTimers({ now: new Date(2026, 2, 1, 8) })
})
afterEach(() => vi.useRealTimers())

it.each([
  ['[2026,2,28]', true],
  ['[2025,12,31]', true],
  // The value was converted to JSON twice.
  ['"[2026,3,1]"', false],
  // The phone's clock was set back.
  ['[2026,4,1]', false],
  ['nonsense', true],
])('with %s as the stored date, this is the first launch today: %s', async (stored, first) => {
  localStorage.setItem('launch_day', stored)
  expect(await firstLaunchVerify()).toBe(first)
})

it('returns true until the prompt was answered, and again from the next day on', async () => {
  const results = [await firstLaunchVerify(), await firstLaunchVerify()]
  // The first call stored the date minus one, here 0. It is only compared as a number: 20260300 <
  // 20260301, so the second call gives true too.
  expect(localStorage.getItem('launch_day')).toBe('[2026,3,0]')
  markLaunchPromptAnswered()
  results.push(await firstLaunchVerify())
  vi.setSystemTime(new Date(2026, 2, 2, 0, 1))
  results.push(await firstLaunchVerify())
  expect(results).toEqual([true, true, false, true])
})
