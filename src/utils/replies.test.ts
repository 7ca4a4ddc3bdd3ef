/*
 * Checks how replies are judged and how their data is read. The readers differ in what they do
 * with a refusal or with data of the wrong type: some throw, others fall back to null or an empty
 * list. `isOk` and `isSuccess` are tested at the end with bare inputs.
 */
import { expect, test } from 'vitest'
import { Cancelled } from './cancelled'
import { dataToShow, optionalList, listOrEmpty, listToShow, optionalRecord, recordOrNull, recordToShow, okData } from './replies'
import { isOk, isSuccess } from './isOk'

/**
 * `never` fits every parameter type, so the tests can pass data that the types would forbid.
 * Without a second argument, the reply is a success.
 */
const reply = (data: unknown, code: unknown = '10000') => ({ code, message: '成功', data }) as never

test('throws if the data has another type than expected', () => {
  expect(listToShow(reply(['玉米']))).toEqual(['玉米'])
  expect(listToShow(reply(null))).toEqual([])
  expect(recordToShow(reply({ id: 1 }))).toEqual({ id: 1 })
  expect(recordToShow(reply(null))).toBeNull()
  for (const data of ['系统提示', { id: 1 }, 1]) expect(() => listToShow(reply(data))).toThrow(TypeError)
  // An array is refused here although `typeof` calls it an object too.
  for (const data of ['系统提示', [], 1]) expect(() => recordToShow(reply(data))).toThrow(TypeError)
})

test('reads the data of a refusal to show it, but not to decide something', () => {
  const refusal = reply({ id: 1 }, '10001')
  expect(dataToShow(refusal)).toEqual({ id: 1 })
  expect(() => okData(refusal)).toThrow()
  // 0 is falsy but still counts as data, unlike the empty values in the next test.
  expect(dataToShow(reply(0, '10001'))).toBe(0)
})

// A page without rows counts as empty even with a `total` or `pageNo` beside the list, and also
// when it is nested in another `data`.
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
])('a refusal with %j contains no data', async (emptyData) => {
  const refusal = reply(emptyData, '10001')
  expect(() => dataToShow(refusal)).toThrow()
  expect(() => okData(refusal)).toThrow()
  expect(recordOrNull(refusal)).toBeNull()
  expect(listOrEmpty(refusal)).toEqual([])
})

test('ignores failures of optional requests, except the end of the session', async () => {
  const fail = (reason: unknown) => Promise.reject(reason)
  expect(await optionalList(fail(new Error()))).toEqual([])
  // Text under a success code isn't a record; here that gives null, where `recordToShow` throws.
  expect(await optionalRecord(Promise.resolve(reply('<html>')))).toBeNull()
  expect(await optionalRecord(Promise.resolve(reply({ id: 1 }, '10001')))).toEqual({ id: 1 })
  await expect(optionalRecord(fail(new Cancelled()))).rejects.toThrow()
})

// A code decides if there is one. Without it, only `success: false` makes the reply fail, and a
// text instead of an object fails at once.
test.each([
  [{ code: '10000' }, true],
  [{ code: 10000 }, true],
  [{ code: 200 }, true],
  [{ code: '10001', data: {} }, false],
  [{ code: 500 }, false],
  [{ data: {} }, true],
  [{ data: {}, success: false }, false],
  ['<html>', false],
])('isOk of %j is %s', (input, expected) => {
  expect(isOk(input as never)).toBe(expected)
})

// The flag outweighs the code in both directions: 'true' wins over 500, and false over '10000'.
// The code counts only if neither flag is there.
test.each([
  [{ success: 'true', code: 500 }, true],
  [{ successful: 1 }, true],
  [{ success: false, code: '10000' }, false],
  [{ code: '10000' }, true],
  [{ code: '10001' }, false],
])('isSuccess of %j is %s', (input, expected) => {
  expect(isSuccess(input as never)).toBe(expected)
})
