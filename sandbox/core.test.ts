// @vitest-environment node
import { expect, test } from 'vitest'
import { schedule, runDueSteps, getUser } from './core'

test('a failing step does not stop the others, and its error is thrown once', () => {
  const user = getUser('13800000000')
  const done: number[] = []
  schedule(user, 1, () => done.push(1))
  schedule(user, 1, () => {
    throw new Error('broken')
  })
  schedule(user, 1, () => done.push(2))
  // `Infinity` makes steps scheduled a second ahead due at once.
  expect(() => runDueSteps(user, Infinity)).toThrow('broken')
  // This would throw or add numbers again if the first run had left its steps pending.
  runDueSteps(user, Infinity)
  expect(done).toEqual([1, 2])
})
