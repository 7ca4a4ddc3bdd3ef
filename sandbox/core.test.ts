// @vitest-environment node
import { expect, test } from 'vitest'
import { later, playPending, worldOf } from './core'

test('a step that fails holds back no other, and is told once', () => {
  const world = worldOf('13800000000')
  const done: number[] = []
  later(world, 1, () => done.push(1))
  later(world, 1, () => {
    throw new Error('broken')
  })
  later(world, 1, () => done.push(2))
  expect(() => playPending(world, Infinity)).toThrow('broken')
  playPending(world, Infinity)
  expect(done).toEqual([1, 2])
})
