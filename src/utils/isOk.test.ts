import { expect, test } from 'vitest'
import { listOf, recordOf } from './isOk'

const reply = (data: unknown) => ({ code: '10000', message: '成功', data }) as never

test('a reply that brings something else than it promises is a failure, not rows of nothing', () => {
  expect(listOf(reply(['玉米']))).toEqual(['玉米'])
  expect(listOf(reply(null))).toEqual([])
  expect(recordOf(reply({ id: 1 }))).toEqual({ id: 1 })
  expect(recordOf(reply(null))).toBeNull()
  for (const data of ['系统提示', { id: 1 }, 1]) expect(() => listOf(reply(data))).toThrow(TypeError)
  for (const data of ['系统提示', [], 1]) expect(() => recordOf(reply(data))).toThrow(TypeError)
})
