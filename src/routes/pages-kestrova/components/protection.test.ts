/*
 * Checks the text for the remaining days around midnight, around the due date and for unusable
 * dates.
 */
import { expect, it } from 'vitest'
import { describeDaysLeft } from './protection'

it.each([
  ['2026-12-29 00:00', '还剩2天'],
  ['2026-12-30 23:59', '还剩1天'],
  ['2026-12-31 00:00', '今天是最后一天'],
  ['2026-12-31 23:59', '今天是最后一天'],
  ['2027-01-01 00:00', '已到期'],
  ['2027-01-15 12:00', '已到期'],
])('on %s, a protection that is due on 31 December says %s', (now, text) => {
  // A time in the due date must not change the text, since only calendar days count.
  for (const dueDate of ['2026-12-31', '2026-12-31 15:00:00']) expect(describeDaysLeft(dueDate, new Date(now))).toBe(text)
})

it.each([undefined, '', '--'])('says nothing if the due date is %j', (dueDate) => expect(describeDaysLeft(dueDate)).toBe(''))
