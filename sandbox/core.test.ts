// @vitest-environment node
import { expect, test } from 'vitest'
import { schedule, runPending, getUser } from './core'

test('a failing step does not stop the others, and its error is thrown once', () => {
  const user = getUser('13800000000')
  const done: number[] = []
  schedule(user, 1, () => done.push(1))
  schedule(user, 1, () => {
    throw new Error('broken')
  })
  schedule(user, 1, () => done.push(2))
  expect(() => runPending(user, Infinity)).toThrow('broken')
  runPending(user, Infinity)
  expect(done).toEqual([1, 2])
})
