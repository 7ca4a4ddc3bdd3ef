// @vitest-environment node
import { expect, test } from 'vitest'
import { schedule, runPending, getWorld } from './core'

test('a failing step does not stop the others, and its error is thrown once', () => {
  const world = getWorld('13800000000')
  const done: number[] = []
  schedule(world, 1, () => done.push(1))
  schedule(world, 1, () => {
    throw new Error('broken')
  })
  schedule(world, 1, () => done.push(2))
  expect(() => runPending(world, Infinity)).toThrow('broken')
  runPending(world, Infinity)
  expect(done).toEqual([1, 2])
})
