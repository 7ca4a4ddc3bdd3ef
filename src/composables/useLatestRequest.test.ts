/*
 * Checks that an older request rejects with `Cancelled` when it settles after the newer one, at 20
 * against 5 milliseconds, whether it succeeds or fails.
 */
import { expect, it } from 'vitest'
import { Cancelled } from '@/utils/cancelled'
import { useLatestRequest } from './useLatestRequest'

const resolveAfter = <Result>(milliseconds: number, getResult: () => Result) =>
  new Promise((resolve) => setTimeout(resolve, milliseconds)).then(getResult)

it.each([
  ['response', () => 'corn'],
  [
    'failure',
    () => {
      throw new Error('offline')
    },
  ],
])('discards the late %s of an older request', async (_case, getResult) => {
  const latest = useLatestRequest()
  const older = latest(resolveAfter(20, getResult))
  const newer = latest(resolveAfter(5, () => 'rice'))
  // Both expectations are attached at once, so neither rejection goes unhandled.
  await Promise.all([expect(newer).resolves.toBe('rice'), expect(older).rejects.toBeInstanceOf(Cancelled)])
})
