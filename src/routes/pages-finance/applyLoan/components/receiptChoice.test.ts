import { expect, test } from 'vitest'
import { nothingTicked, stateOf, tick, tickAll } from './receiptChoice'
import type { ChoiceTerms } from './receiptChoice'

/** Each a place and a value in yuan; the id is its position. */
const receipts = (...rows: [string, number][]) =>
  rows.map(([hoardingSpaceName, actualEstimateValue], index) => ({ id: String(index), hoardingSpaceName, actualEstimateValue }))
const credit = (canLoanAmount: number, more: Partial<ChoiceTerms> = {}): ChoiceTerms => ({
  CreditFree: false,
  canLoanAmount,
  pledgeRate: 50,
  ...more,
})
const free: ChoiceTerms = { CreditFree: true, canLoanAmount: 0, pledgeRate: 50 }

test('receipts of one place go together, from the first tick on, and any can be taken off again', () => {
  const list = receipts(['北林库', 100], ['望奎库', 100], ['北林库', 100])
  for (const terms of [free, credit(1000)]) {
    const one = tick(list, nothingTicked(), '0', terms)
    expect([...stateOf(list, one, terms).locked]).toEqual(['1'])
    expect(tick(list, one, '1', terms).ticked).toEqual(['0'])
    expect(tick(list, one, '2', terms).ticked).toEqual(['0', '2'])
  }
  const all = tickAll(list, free)
  expect(all.ticked).toEqual(['0', '1', '2'])
  expect(tick(list, all, '1', free).ticked).toEqual(['0', '2'])
})

test('the receipt that fills the credit is taken, then no other, until one is taken off', () => {
  const list = receipts(['北林库', 100], ['北林库', 100], ['北林库', 100])
  const full = tick(list, tick(list, nothingTicked(), '0', credit(80)), '1', credit(80))
  expect(stateOf(list, full, credit(80))).toMatchObject({ value: 200, locked: new Set(['2']), checkAllDisabled: true })
  expect(stateOf(list, full, credit(80)).tips).toContain('已大于或等于可用额度')
  expect(stateOf(list, tick(list, full, '0', credit(80)), credit(80)).locked.size).toBe(0)
  expect(stateOf(list, nothingTicked(), credit(0)).locked.size).toBe(3)
  // One that nobody has valued makes the sum unknown, and no room.
  const more = [...list, { id: '3', hoardingSpaceName: '北林库' }]
  expect(stateOf(more, { ...full, ticked: ['0', '1', '3'] }, credit(80))).toMatchObject({ value: undefined, locked: new Set(['2']) })
})

test.each([
  ['as many as the credit covers', receipts(['甲', 100], ['甲', 100], ['甲', 100]), 120, ['0', '1'], '已为您部分选择仓单'],
  ['those of the first place only', receipts(['甲', 100], ['乙', 100], ['甲', 100]), 500, ['0'], ''],
  ['all of them', receipts(['甲', 100], ['甲', 100]), 500, ['0', '1'], ''],
])('ticking all takes %s', (_case, list, available, ticked, tips) => {
  const choice = tickAll(list, credit(available))
  expect(choice.ticked).toEqual(ticked)
  expect(choice.partly).toBe(ticked.length < list.length)
  expect(choice.tips).toContain(tips)
})

test('some lenders take one receipt, or no more than so much', () => {
  const list = receipts(['甲', 100], ['甲', 100])
  const single = { ...free, single: true }
  expect(tick(list, tick(list, nothingTicked(), '0', single), '1', single).ticked).toEqual(['1'])
  expect(stateOf(list, nothingTicked(), single).checkAllDisabled).toBe(true)
  const capped = { ...free, ceiling: 70 }
  expect(() => tick(list, tick(list, nothingTicked(), '0', capped), '1', capped)).toThrow('申请借款金额不能超过')
})
