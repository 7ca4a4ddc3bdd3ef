/*
 * Tests the selection rules as pure functions: a toggle or “select all” yields a choice, which is
 * passed on to the next call together with the same list and rules. With a pledge rate of 50
 * percent, a receipt worth 100 yuan uses 50 yuan of credit, and the limits in the cases build on
 * that.
 */
import { expect, test } from 'vitest'
import { createEmptyChoice, getChoiceState, toggleReceipt, selectAllReceipts } from './receiptChoice'
import type { ChoiceRules } from './receiptChoice'

/** Creates receipts from their storage place and value in yuan. The id is the index. */
const createReceipts = (...rows: [string, number][]) =>
  rows.map(([hoardingSpaceName, actualEstimateValue], index) => ({ id: String(index), hoardingSpaceName, actualEstimateValue }))
const createRules = (canLoanAmount: number, otherRules: Partial<ChoiceRules> = {}): ChoiceRules => ({
  CreditFree: false,
  canLoanAmount,
  pledgeRate: 50,
  ...otherRules,
})
/**
 * `CreditFree` switches the limit check off, so a `canLoanAmount` of 0 locks nothing here.
 */
const withoutCredit: ChoiceRules = { CreditFree: true, canLoanAmount: 0, pledgeRate: 50 }

test('allows only receipts of the same storage place as the first one, and lets the user deselect any receipt', () => {
  const list = createReceipts(['北林库', 100], ['望奎库', 100], ['北林库', 100])
  // All three receipts would need only 150 of the 1000 yuan, so with either set of rules only the
  // storage place can lock receipt 1.
  for (const rules of [withoutCredit, createRules(1000)]) {
    const firstChoice = toggleReceipt(list, createEmptyChoice(), '0', rules)
    expect([...getChoiceState(list, firstChoice, rules).lockedIds]).toEqual(['1'])
    expect(toggleReceipt(list, firstChoice, '1', rules).tickedIds).toEqual(['0'])
    expect(toggleReceipt(list, firstChoice, '2', rules).tickedIds).toEqual(['0', '2'])
  }
  const allSelected = selectAllReceipts(list, withoutCredit)
  expect(allSelected.tickedIds).toEqual(['0', '1', '2'])
  // Receipt 1 lies in another place than receipt 0, yet it can be removed, because `toggleReceipt`
  // handles deselection before it looks at the locks.
  expect(toggleReceipt(list, allSelected, '1', withoutCredit).tickedIds).toEqual(['0', '2'])
})

test('accepts the receipt that reaches the credit limit, then locks all others until one is deselected', () => {
  const list = createReceipts(['北林库', 100], ['北林库', 100], ['北林库', 100])
  // Receipt 0 brings the loan amount to 50, still below 80, so receipt 1 may be added although the
  // total then becomes 100. From there on the limit counts as reached.
  const choiceAtLimit = toggleReceipt(list, toggleReceipt(list, createEmptyChoice(), '0', createRules(80)), '1', createRules(80))
  expect(getChoiceState(list, choiceAtLimit, createRules(80))).toMatchObject({
    value: 200,
    lockedIds: new Set(['2']),
    checkAllDisabled: true,
  })
  expect(getChoiceState(list, choiceAtLimit, createRules(80)).tips).toContain('已大于或等于可用额度')
  expect(getChoiceState(list, toggleReceipt(list, choiceAtLimit, '0', createRules(80)), createRules(80)).lockedIds.size).toBe(0)
  // Without any credit the limit is reached even by an empty selection, since 0 >= 0.
  expect(getChoiceState(list, createEmptyChoice(), createRules(0)).lockedIds.size).toBe(3)
  // If a selected receipt has no value, the total is unknown, but the other selected receipts still use up the credit.
  const moreReceipts = [...list, { id: '3', hoardingSpaceName: '北林库' }]
  expect(getChoiceState(moreReceipts, { ...choiceAtLimit, tickedIds: ['0', '1', '3'] }, createRules(80))).toMatchObject({
    value: undefined,
    lockedIds: new Set(['2']),
  })
})

// Unlike a single toggle, “select all” stops before the limit is exceeded: 50 and 100 fit into
// 120, 150 doesn't. In the second case receipt 2 is left out although its place matches, because
// nothing is added once a receipt has been skipped.
test.each([
  ['as many receipts as the credit covers', createReceipts(['甲', 100], ['甲', 100], ['甲', 100]), 120, ['0', '1'], '已为您部分选择仓单'],
  ['only receipts of the first place', createReceipts(['甲', 100], ['乙', 100], ['甲', 100]), 500, ['0'], ''],
  ['all receipts', createReceipts(['甲', 100], ['甲', 100]), 500, ['0', '1'], ''],
])('selects %s with “select all”', (_case, list, available, tickedIds, tips) => {
  const choice = selectAllReceipts(list, createRules(available))
  expect(choice.tickedIds).toEqual(tickedIds)
  expect(choice.leavesOutReceipts).toBe(tickedIds.length < list.length)
  expect(choice.tips).toContain(tips)
})

test('allows only one receipt, or only a maximum amount, if the lender requires this', () => {
  const list = createReceipts(['甲', 100], ['甲', 100])
  const singleReceipt = { ...withoutCredit, onlyOneReceipt: true }
  // The second tap replaces the first receipt instead of being locked out.
  expect(toggleReceipt(list, toggleReceipt(list, createEmptyChoice(), '0', singleReceipt), '1', singleReceipt).tickedIds).toEqual(['1'])
  expect(getChoiceState(list, createEmptyChoice(), singleReceipt).checkAllDisabled).toBe(true)
  const withMaxAmount = { ...withoutCredit, maxAmount: 70 }
  // The first receipt gives 50, the second would give 100, which is more than 70. The calls are
  // wrapped in a function so that `toThrow` can catch the error.
  expect(() => toggleReceipt(list, toggleReceipt(list, createEmptyChoice(), '0', withMaxAmount), '1', withMaxAmount)).toThrow(
    '申请借款金额不能超过',
  )
})
