/*
 * Checks how status codes become a status page, a list text and the before-payout flag. The same
 * code can lead to different results for a credit line and a loan, and extra fields can refine the
 * page.
 */
import { expect, it } from 'vitest'
import { applyStatusDesc, isBeforePayout, loanStatusDesc, getStatusView, StatusData } from './states'

// Only "1" as `taskNameCode` selects the first-review refusal; any other value keeps the
// second-review one.
it.each([
  ['CREDIT', 'SECONDAUDITING', { bankProductType: 'PSBC' }, 'shouxinDaifushen_YC'],
  ['CREDIT', 'SECONDAUDITING', {}, 'shouxinDaifushen'],
  ['LOAN', 'REFUSED', { taskNameCode: '1' }, 'jiekuanChushenbutongguo'],
  ['LOAN', 'REFUSED', { taskNameCode: '2' }, 'jiekuanFushengbutongguo'],
  ['LOAN', 'SIGNED', {}, 'jiekuanDaiqianyue'],
  ['LOAN', 'WAITSUPPLEMENT', {}, 'waiting'],
] as const)('%s in %s with %o is shown as %s', (busiType, applyStatus, fields, key) => {
  expect(getStatusView({ busiType, applyStatus, ...fields })).toEqual(StatusData[key])
})

it('returns a copy, which a page can change', () => {
  const refusedApplication = { busiType: 'LOAN', applyStatus: 'REFUSED' } as const
  // Four entries of `StatusData` share one refused status block, so without the copy this reason
  // would show up on later refusals of other applications too.
  getStatusView(refusedApplication)!.statusData.des = '抵押物不足'
  expect(getStatusView(refusedApplication)!.statusData.des).toBe('')
  expect(getStatusView({ ...refusedApplication, applyStatus: 'GIVEUP' })).toBeUndefined()
})

// OVERDUE means an expired credit line, but a loan that was paid out.
it('names the same status differently for credit lines and loans, and has no text for an unknown status', () => {
  const text = (busiType: 'CREDIT' | 'LOAN', applyStatus: string) => applyStatusDesc({ busiType, applyStatus })
  expect([text('CREDIT', 'OVERDUE'), text('LOAN', 'OVERDUE'), text('CREDIT', 'GIVEUP')]).toEqual(['已过期', '已放款', ''])
})

it.each([
  ['FUNDERAUDITING', '审核中', true],
  ['WAITSUPPLEMENT', '审核中', true],
  ['EFFECTIVE', '放款中', true],
  ['OVERDUE', '待还款', false],
])('shows a loan in %s as %s; before the payout: %s', (loanStatus, text, beforePayout) => {
  expect([loanStatusDesc({ loanStatus }), isBeforePayout({ loanStatus })]).toEqual([text, beforePayout])
})
