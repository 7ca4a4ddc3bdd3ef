import { expect, test } from 'vitest'
import { Cancelled } from './cancelled'
import { dataToShow, optionalList, listOrEmpty, listToShow, optionalRecord, recordOrNull, recordToShow, okData } from './replies'
import { isOk, isSuccess } from './isOk'

const reply = (data: unknown, code: unknown = '10000') => ({ code, message: '成功', data }) as never

test('a reply that brings something else than it promises is a failure, not rows of nothing', () => {
  expect(listToShow(reply(['玉米']))).toEqual(['玉米'])
  expect(listToShow(reply(null))).toEqual([])
  expect(recordToShow(reply({ id: 1 }))).toEqual({ id: 1 })
  expect(recordToShow(reply(null))).toBeNull()
  for (const data of ['系统提示', { id: 1 }, 1]) expect(() => listToShow(reply(data))).toThrow(TypeError)
  for (const data of ['系统提示', [], 1]) expect(() => recordToShow(reply(data))).toThrow(TypeError)
})

test('what a refusal tells counts when something is looked up, and not when something was done', () => {
  const refused = reply({ id: 1 }, '10001')
  expect(dataToShow(refused)).toEqual({ id: 1 })
  expect(() => okData(refused)).toThrow()
  expect(dataToShow(reply(0, '10001'))).toBe(0)
})

test.each([
  [null],
  [undefined],
  [''],
  [{}],
  [[]],
  [{ records: [], total: 0 }],
  [{ records: null, total: 0 }],
  [{ list: [], pageNo: 1 }],
  [{ data: { records: [] } }],
])('beside a no %j is a refusal, not an answer', async (nothing) => {
  const refused = reply(nothing, '10001')
  expect(() => dataToShow(refused)).toThrow()
  expect(() => okData(refused)).toThrow()
  expect(recordOrNull(refused)).toBeNull()
  expect(listOrEmpty(refused)).toEqual([])
})

test('what is only asked to help stops nobody, however it ends, unless the session has ended', async () => {
  const failed = (reason: unknown) => Promise.reject(reason)
  expect(await optionalList(failed(new Error()))).toEqual([])
  expect(await optionalRecord(Promise.resolve(reply('<html>')))).toBeNull()
  expect(await optionalRecord(Promise.resolve(reply({ id: 1 }, '10001')))).toEqual({ id: 1 })
  await expect(optionalRecord(failed(new Cancelled()))).rejects.toThrow()
})

test.each([
  [{ code: '10000' }, true],
  [{ code: 10000 }, true],
  [{ code: 200 }, true],
  [{ code: '10001', data: {} }, false],
  [{ code: 500 }, false],
  [{ data: {} }, true],
  [{ data: {}, success: false }, false],
  ['<html>', false],
])('%j says yes: %s', (answer, yes) => {
  expect(isOk(answer as never)).toBe(yes)
})

test.each([
  [{ success: 'true', code: 500 }, true],
  [{ successful: 1 }, true],
  [{ success: false, code: '10000' }, false],
  [{ code: '10000' }, true],
  [{ code: '10001' }, false],
])('by its flag %j says yes: %s', (answer, yes) => {
  expect(isSuccess(answer as never)).toBe(yes)
})
