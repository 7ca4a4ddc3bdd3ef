import { expect, test, vi } from 'vitest'
import type { DriverRecord } from '@/api/grainControl'
import { NoAnswer } from '@/utils/noAnswer'
import { goneOn } from './saveBooking'

const ask = vi.hoisted(() => vi.fn())
vi.mock('@/api/grainControl', () => ({ getGrainControlDetailListByMobile: ask }))

const seen = { id: '7', status: '2', mobile: '13800000001', cardNo: '黑A12345' }

test.each<[string, DriverRecord, boolean]>([
  ['as it was', seen, false],
  ['by its other names', { id: '7', status: 2, driverMobile: '13800000001', plateNo: '黑A·12345' }, false],
  ['with less than was shown', { id: '7' }, false],
  ['on its way', { ...seen, status: '3' }, true],
  ['with another car', { id: '7', plateNo: '黑A99999' }, true],
])('a booking that is told %s: has it gone on? %s', async (_, row, has) => {
  ask.mockResolvedValue({ code: '10000', data: [row] })
  expect(!!(await goneOn(seen))).toBe(has)
})

test('a refusal keeps nobody from changing a booking, a lost answer does', async () => {
  ask.mockResolvedValue({ code: '10001', message: '暂无数据' })
  expect(await goneOn(seen)).toBeUndefined()
  ask.mockRejectedValue(new NoAnswer('offline'))
  await expect(goneOn(seen)).rejects.toThrow(NoAnswer)
})
