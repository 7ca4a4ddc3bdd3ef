import { expect, it } from 'vitest'
import { Cancelled } from '@/utils/cancelled'
import { useLatestRequest } from './useLatestRequest'

const after = <End>(milliseconds: number, end: () => End) => new Promise((resolve) => setTimeout(resolve, milliseconds)).then(end)

it.each([
  ['answer', () => 'corn'],
  [
    'failure',
    () => {
      throw new Error('offline')
    },
  ],
])('drops the late %s of an older question', async (_case, end) => {
  const latest = useLatestRequest()
  const older = latest(after(20, end))
  const newer = latest(after(5, () => 'rice'))
  await Promise.all([expect(newer).resolves.toBe('rice'), expect(older).rejects.toBeInstanceOf(Cancelled)])
})
