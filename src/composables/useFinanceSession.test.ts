import { expect, it } from 'vitest'
import { encrypt } from './useFinanceSession'

// Known answers, made with another implementation. The second text fills its block, which adds a whole one.
it.each([
  ['session-token', 'a7E16IsajhDmZa0RR6KidA=='],
  ['0123456789abcdef', 'w4NOq+up0fvfUkKI04vSpN/sG9AwVTaK6xMS1hnjtBQ='],
])('encrypts %s as the finance platform expects it', async (text, cipher) => {
  expect(await encrypt(text, 'SANDBOXKEY000001', '1000000000000001')).toBe(cipher)
})
