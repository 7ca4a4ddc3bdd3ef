import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { firstLaunchVerify, rememberLaunchPrompt } from './firstLaunchVerify'

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: new Date(2026, 2, 1, 8) })
})
afterEach(() => vi.useRealTimers())

it.each([
  ['[2026,2,28]', true],
  ['[2025,12,31]', true],
  // Text that was stored as text.
  ['"[2026,3,1]"', false],
  // The phone's clock was set back.
  ['[2026,4,1]', false],
  ['nonsense', true],
])('after a visit on %s it is the first one today: %s', async (stored, first) => {
  localStorage.setItem('launch_day', stored)
  expect(await firstLaunchVerify()).toBe(first)
})

it('asks again until the prompt was answered, then on the next day', async () => {
  const asked = [await firstLaunchVerify(), await firstLaunchVerify()]
  expect(localStorage.getItem('launch_day')).toBe('[2026,3,0]')
  rememberLaunchPrompt()
  asked.push(await firstLaunchVerify())
  vi.setSystemTime(new Date(2026, 2, 2, 0, 1))
  asked.push(await firstLaunchVerify())
  expect(asked).toEqual([true, true, false, true])
})
