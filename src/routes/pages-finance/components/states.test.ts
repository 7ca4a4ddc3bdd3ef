import { expect, it } from 'vitest'
import { applyStatusDesc, isUnderWay, loanStatusDesc, presentationOf, StatusData } from './states'

it.each([
  ['CREDIT', 'SECONDAUDITING', { bankProductType: 'PSBC' }, 'shouxinDaifushen_YC'],
  ['CREDIT', 'SECONDAUDITING', {}, 'shouxinDaifushen'],
  ['LOAN', 'REFUSED', { taskNameCode: '1' }, 'jiekuanChushenbutongguo'],
  ['LOAN', 'REFUSED', { taskNameCode: '2' }, 'jiekuanFushengbutongguo'],
  ['LOAN', 'SIGNED', {}, 'jiekuanDaiqianyue'],
  ['LOAN', 'WAITSUPPLEMENT', {}, 'waiting'],
] as const)('%s in %s with %o is shown as %s', (busiType, applyStatus, more, key) => {
  expect(presentationOf({ busiType, applyStatus, ...more })).toEqual(StatusData[key])
})

it('what a page fills in stays on that page', () => {
  const refused = { busiType: 'LOAN', applyStatus: 'REFUSED' } as const
  presentationOf(refused)!.statusData.des = '抵押物不足'
  expect(presentationOf(refused)!.statusData.des).toBe('')
  expect(presentationOf({ ...refused, applyStatus: 'GIVEUP' })).toBeUndefined()
})

it('the same state has another word for a credit than for a loan, and none that nobody knows', () => {
  const text = (busiType: 'CREDIT' | 'LOAN', applyStatus: string) => applyStatusDesc({ busiType, applyStatus })
  expect([text('CREDIT', 'OVERDUE'), text('LOAN', 'OVERDUE'), text('CREDIT', 'GIVEUP')]).toEqual(['已过期', '已放款', ''])
})

it.each([
  ['FUNDERAUDITING', '审核中', true],
  ['WAITSUPPLEMENT', '审核中', true],
  ['EFFECTIVE', '放款中', true],
  ['OVERDUE', '待还款', false],
])('a loan in %s reads %s, and nobody repays it before it was paid out', (loanStatus, text, underWay) => {
  expect([loanStatusDesc({ loanStatus }), isUnderWay({ loanStatus })]).toEqual([text, underWay])
})
