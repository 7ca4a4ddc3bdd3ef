import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Reply } from '@/api/common/request'
import { useSignature } from './useSignature'
import type { SignatureCalls } from './useSignature'

vi.mock('@/navigation')

const accepted = (data: unknown = null): Reply => ({ code: '10000', message: '成功', data })
const refused: Reply = { code: '10001', message: '合同正在生成', data: null }
const signature = (calls: SignatureCalls) => effectScope().run(() => useSignature(calls))!

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

it('starts once, however often the page comes back', async () => {
  const start = vi.fn(async () => accepted())
  start.mockResolvedValueOnce(refused)
  const { begin } = signature({ start })
  await expect(begin()).rejects.toThrow('合同正在生成')
  await begin()
  await begin()
  expect(start).toHaveBeenCalledTimes(2)
})

it.each<[string, Reply[], number, string]>([
  ['the address that comes after a while', [accepted(), refused, accepted('https://sign')], 3, 'https://sign'],
  ['the last reason once the tries are over', [accepted(), accepted(), refused, accepted('https://sign')], 3, '合同正在生成'],
  ['no "成功" where the address is missing', [accepted()], 1, ''],
])('finds %s', async (_, replies, tries, result) => {
  const address = vi.fn(async () => replies[address.mock.calls.length - 1])
  const found = signature({ address, tries })
    .findAddress()
    .catch((error) => error.message)
  await vi.advanceTimersByTimeAsync(10_000)
  expect([await found, address.mock.calls.length]).toEqual([result, Math.min(tries, 3)])
})
