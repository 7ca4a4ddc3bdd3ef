import { afterEach, expect, it, vi } from 'vitest'
import { remainingCredit, isOverdue, isCreditUsedUp } from './loans'

afterEach(() => void vi.useRealTimers())

it('what is left of a credit line is the lender’s figure, or the platform’s, and never less than nothing', () => {
  const line = { creditUnused: 100, canLoanAmount: 70 }
  const flags = [0, '0', 1, 'false', undefined] as number[]
  expect(flags.map((entFlag) => remainingCredit({ ...line, entFlag }))).toEqual([100, 100, 70, 70, 70])
  expect([remainingCredit({ canLoanAmount: -5 }), remainingCredit({})]).toEqual([0, undefined])
  // A line of which nobody says what is left isn't used up, and a product without one has none to use up.
  expect(
    [{ passCreditLimit: 100, canLoanAmount: 0 }, { passCreditLimit: 100, canLoanAmount: 1 }, { passCreditLimit: 100 }, {}].map(
      isCreditUsedUp,
    ),
  ).toEqual([true, false, false, false])
})

it.each([
  ['on its day', { nowDate: '2026-05-01 18:00:00' }, false],
  ['the day after', { nowDate: '2026-05-02' }, true],
  ['the day after by the phone', {}, true],
  ['when the lender says so without a day', { loanStatus: 'OVERDUE', expireDate: undefined }, true],
  ['once it is repaid', { loanStatus: 'CLOSEOFF', nowDate: '2026-06-01' }, false],
])('is a loan overdue %s?', (_when, fields, overdue) => {
  vi.useFakeTimers({ now: new Date(2026, 4, 2, 8) })
  expect(isOverdue({ loanStatus: 'SUCCESS', expireDate: '2026-05-01', ...fields })).toBe(overdue)
})
