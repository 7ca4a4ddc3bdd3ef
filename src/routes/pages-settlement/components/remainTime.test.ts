import { expect, it } from 'vitest'
import { remainTime } from './remainTime'

it.each([
  ['2026-12-26 03:00:00', 2, 18],
  // Rounded up to two full days, not to 1 day and 24 hours.
  ['2026-12-25 08:45:00', 2, 0],
  ['2026-12-23 09:20:00', 0, 0],
  ['2026-12-22 09:00:00', 0, 0],
  [undefined, 0, 0],
])('%s is %i days and %i hours away', (deadline, days, hours) => {
  expect(remainTime(deadline, '2026-12-23 09:00:00')).toEqual({ days, hours })
})
