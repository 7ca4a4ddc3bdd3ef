import { expect, test } from 'vitest'
import { NoAnswer } from '@/utils/noAnswer'
import { bookingsIn, forwarded, rowsOf, strictly } from './replies'

const reply = (data: unknown) => ({ code: '10000', message: '成功', data }) as never

test('what the depots say is a record or its text, may be missing, and is never taken for something else', () => {
  const said = (data: unknown) => forwarded(reply(data), '加载失败')
  for (const data of [{ id: 1 }, '{"id":1}']) expect(said({ data })).toEqual({ id: 1 })
  for (const data of [null, {}, { data: null }, { data: '' }, { data: 'null' }]) expect(said(data)).toEqual({})
  for (const data of ['系统提示', [], { data: '系统提示' }, { data: '[]' }, { data: 7 }]) expect(() => said(data)).toThrow()
})

test('an empty answer to what was done is none: it is looked for, and neither a success nor a refusal', async () => {
  await expect(strictly(Promise.resolve('null' as never), '提交失败')).rejects.toBeInstanceOf(NoAnswer)
})

test('rows come in one of three places, or not at all', () => {
  for (const data of [[1], { records: [1] }, { list: [1] }]) expect(rowsOf(data)).toEqual([1])
  for (const data of [null, undefined, {}, { list: null }]) expect(rowsOf(data as never)).toEqual([])
  for (const data of ['系统提示', 7, { list: '系统提示' }]) expect(() => rowsOf(data as never)).toThrow(TypeError)
})

test('a booking that is changed later keeps the driver and the plate that came by their other names', () => {
  const [booking] = bookingsIn([{ id: '7', driverMobile: '13800000001', driverName: '李江', plateNo: '黑A12345' }])
  expect(booking).toEqual({ id: '7', mobile: '13800000001', name: '李江', cardNo: '黑A12345' })
})
