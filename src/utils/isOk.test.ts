/*
 * Checks how replies are judged and unpacked. The unpacking functions return the data or throw, so
 * that a wrong shape isn't mistaken for an empty result.
 */
import { expect, test } from 'vitest'
import { dataOf, isOk, isSuccess, listOf, outcomeOf, recordOf } from './isOk'

/**
 * `as never` lets the same reply be passed to functions with different parameter types.
 */
const reply = (data: unknown, code: unknown = '10000') => ({ code, message: '成功', data }) as never

test('a reply that brings something else than it promises is a failure, not rows of nothing', () => {
  expect(listOf(reply(['玉米']))).toEqual(['玉米'])
  expect(listOf(reply(null))).toEqual([])
  expect(recordOf(reply({ id: 1 }))).toEqual({ id: 1 })
  expect(recordOf(reply(null))).toBeNull()
  for (const data of ['系统提示', { id: 1 }, 1]) expect(() => listOf(reply(data))).toThrow(TypeError)
  for (const data of ['系统提示', [], 1]) expect(() => recordOf(reply(data))).toThrow(TypeError)
})

test('what a refusal tells counts when something is looked up, and not when something was done', () => {
  const refused = reply({ id: 1 }, '10001')
  expect(dataOf(refused)).toEqual({ id: 1 })
  expect(() => outcomeOf(refused)).toThrow()
  // A refusal without data has nothing to tell, so it throws; 0 is data.
  for (const nothing of [null, undefined, '']) expect(() => dataOf(reply(nothing, '10001'))).toThrow()
  expect(dataOf(reply(0, '10001'))).toBe(0)
})

// The code may be a text or a number. Without a code, the reply counts as a yes unless `success`
// is false.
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

// The flag outweighs the code in both directions, and "true" and 1 count as true. Without a flag,
// the code decides.
test.each([
  [{ success: 'true', code: 500 }, true],
  [{ successful: 1 }, true],
  [{ success: false, code: '10000' }, false],
  [{ code: '10000' }, true],
  [{ code: '10001' }, false],
])('by its flag %j says yes: %s', (answer, yes) => {
  expect(isSuccess(answer as never)).toBe(yes)
})
