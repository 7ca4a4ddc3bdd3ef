import { expect, test } from 'vitest'
import { isReleasable, releasedValue, repaidAmount } from './release'

const receipts = [
  { appraisalPrice: 400.004, pledgeRate: 80 },
  { appraisalPrice: 100, pledgeRate: 80 },
]

test.each([
  ['up to what was repaid', { capital: 1000, replyCapital: 900, interest: 60, remainNeedPay: 600 }, 360, true, false],
  ['without a limit once nothing is owed', { capital: 100 }, 100, true, true],
  ['against the whole loan while 0 is left', { capital: 300, remainNeedPay: 0 }, 300, false, false],
  ['of a settled loan, though it says what was repaid', { loanStatus: 'CLOSEOFF', capital: 300, remainNeedPay: 300 }, 300, true, true],
  ['for exactly what their cards name', { capital: 900, remainNeedPay: 580.004 }, 320, true, false],
])('receipts are released %s', (_case, loan, repaid, one, both) => {
  expect(repaidAmount(loan)).toBe(repaid)
  expect([receipts.slice(0, 1), receipts].map((chosen) => isReleasable(loan, releasedValue(chosen)))).toEqual([one, both])
})
