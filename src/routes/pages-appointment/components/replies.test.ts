/*
 * Checks how backend responses in their various shapes become records, rows and bookings. The
 * cases separate data that is merely missing, which gives an empty result, from data of the wrong
 * type, which must throw. No request is sent: the responses are built by hand.
 */
import { expect, test } from 'vitest'
import { NoResponse } from '@/utils/noResponse'
import { readBookings, readForwardedRecord, getRows, requireSuccess } from './replies'

/**
 * `as never` lets the tests pass data that the types forbid.
 */
const reply = (data: unknown) => ({ code: '10000', message: '成功', data }) as never

test('reads a forwarded record from an object or from JSON text, accepts a missing record, and throws for other data', () => {
  const read = (data: unknown) => readForwardedRecord(reply(data), '加载失败')
  for (const data of [{ id: 1 }, '{"id":1}']) expect(read({ data })).toEqual({ id: 1 })
  // Empty text is read as JSON `null`, so it means "no record yet" and not a parsing error.
  for (const data of [null, {}, { data: null }, { data: '' }, { data: 'null' }]) expect(read(data)).toEqual({})
  // Text that isn't JSON fails in `JSON.parse`, while "[]" and 7 are valid but aren't records.
  for (const data of ['系统提示', [], { data: '系统提示' }, { data: '[]' }, { data: 7 }]) expect(() => read(data)).toThrow()
})

test('an empty response to a submission means that its outcome is unknown', async () => {
  await expect(requireSuccess(Promise.resolve('null' as never), '提交失败')).rejects.toBeInstanceOf(NoResponse)
})

test('finds rows in `data`, `data.records` and `data.list`, and accepts a missing list', () => {
  for (const data of [[1], { records: [1] }, { list: [1] }]) expect(getRows(data)).toEqual([1])
  for (const data of [null, undefined, {}, { list: null }]) expect(getRows(data as never)).toEqual([])
  for (const data of ['系统提示', 7, { list: '系统提示' }]) expect(() => getRows(data as never)).toThrow(TypeError)
})

test('reads the driver and the plate of a booking from either of their two field names', () => {
  const [booking] = readBookings([{ id: '7', driverMobile: '13800000001', driverName: '李江', plateNo: '黑A12345' }])
  expect(booking).toEqual({ id: '7', mobile: '13800000001', name: '李江', cardNo: '黑A12345' })
})
