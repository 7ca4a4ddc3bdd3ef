/*
 * Checks the credit and overdue rules of `loans` with partial records. The overdue cases freeze
 * the clock, and the hook after each test gives back the real one.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { remainingCredit, isOverdue, isCreditUsedUp } from './loans'

afterEach(() => void vi.useRealTimers())

it('reads the remaining credit from the lender’s or the platform’s field, and never returns less than 0', () => {
  const line = { creditUnused: 100, canLoanAmount: 70 }
  const flags = [0, '0', 1, 'false', undefined] as number[]
  // The flag is compared as text, so 0 and '0' both choose `creditUnused`, 100. The other three
  // values, even undefined, choose `canLoanAmount`, 70.
  expect(flags.map((entFlag) => remainingCredit({ ...line, entFlag }))).toEqual([100, 100, 70, 70, 70])
  expect([remainingCredit({ canLoanAmount: -5 }), remainingCredit({})]).toEqual([0, undefined])
  // A credit line isn't used up if its remaining credit is unknown, and neither is a product without a credit line.
  expect(
    [{ passCreditLimit: 100, canLoanAmount: 0 }, { passCreditLimit: 100, canLoanAmount: 1 }, { passCreditLimit: 100 }, {}].map(
      isCreditUsedUp,
    ),
  ).toEqual([true, false, false, false])
})

it.each([
  ['on the due date', { nowDate: '2026-05-01 18:00:00' }, false],
  ['on the next day', { nowDate: '2026-05-02' }, true],
  ['on the next day by the phone’s clock', {}, true],
  ['when the lender reports it without a due date', { loanStatus: 'OVERDUE', expireDate: undefined }, true],
  ['after it was repaid', { loanStatus: 'CLOSEOFF', nowDate: '2026-06-01' }, false],
])('is a loan overdue %s', (_when, fields, overdue) => {
  // Months count from 0, so this is 2 May 2026, 08:00 local time. The case without `nowDate` takes
  // its day from here, one day after the due date.
  vi.useFakeTimers({ now: new Date(2026, 4, 2, 8) })
  expect(isOverdue({ loanStatus: 'SUCCESS', expireDate: '2026-05-01', ...fields })).toBe(overdue)
})
