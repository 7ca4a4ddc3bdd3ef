/*
 * Checks that a started day counts as a whole one: on 31 December at 10:00, 14 hours remain,
 * giving 1.
 */
import { expect, it } from 'vitest'
import { getChoicePeriod } from './choicePeriod'

it.each([
  ['2031-12-31 10:00:00', 1, '2031年12月31日'],
  ['2031-12-31 00:00:00', 1, '2031年12月31日'],
  ['2031-01-01 00:00:00', 365, '2031年12月31日'],
  ['2032-01-01 00:00:00', 366, '2032年12月31日'],
])('on %s, %i days remain', (now, days, deadlineDate) => {
  expect(getChoicePeriod(now)).toEqual({ days, deadlineDate })
})
