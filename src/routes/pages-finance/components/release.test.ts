/*
 * Checks that the value of chosen receipts is compared with the repaid amount, and that the limit
 * disappears for a closed loan or an unknown debt.
 */
import { expect, test } from 'vitest'
import { isReleasable, getPledgeValue, getRepaidAmount } from './release'

/**
 * The first receipt secures 320.0032 yuan, rounded to 320, and the second 80, so both need 400. In
 * the last case 900 − 580.004 = 319.996 also rounds to 320, which just covers the first.
 */
const receipts = [
  { appraisalPrice: 400.004, pledgeRate: 80 },
  { appraisalPrice: 100, pledgeRate: 80 },
]

test.each([
  ['up to the repaid amount', { capital: 1000, replyCapital: 900, interest: 60, remainNeedPay: 600 }, 360, true, false],
  ['without a limit if the amount to repay is unknown', { capital: 100 }, 100, true, true],
  ['up to the whole loan if 0 is left to repay', { capital: 300, remainNeedPay: 0 }, 300, false, false],
  [
    'without a limit if the loan is closed, though `remainNeedPay` isn’t 0',
    { loanStatus: 'CLOSEOFF', capital: 300, remainNeedPay: 300 },
    300,
    true,
    true,
  ],
  ['by their values in whole cents, as the cards show them', { capital: 900, remainNeedPay: 580.004 }, 320, true, false],
])('receipts are released %s', (_case, loan, repaid, isFirstReleasable, areBothReleasable) => {
  expect(getRepaidAmount(loan)).toBe(repaid)
  expect([receipts.slice(0, 1), receipts].map((chosen) => isReleasable(loan, getPledgeValue(chosen)))).toEqual([
    isFirstReleasable,
    areBothReleasable,
  ])
})
