/*
 * Checks how the signing progress maps to the status of the result page, including status codes
 * sent as text and a missing progress.
 */
import { expect, test } from 'vitest'
import { resultStatus } from './resultStatus'

test.each([
  [{ status: 0 }, 1],
  [{ status: '0', buyIncrease: true }, 2],
  [{ status: 1, buyIncrease: true }, 5],
  [{ status: '2' }, 6],
  [{ status: 2, buyIncrease: true, needPayDepositAmount: 10000, paidDepositAmount: 9000 }, 3],
  [{ status: 2, buyIncrease: true, needPayDepositAmount: 5000, paidDepositAmount: 5000 }, 4],
  [{ status: 3 }, 0],
  [undefined, 0],
])('%o has the status %i', (progress, expected) => {
  expect(resultStatus(progress)).toBe(expected)
})
