/*
 * Checks the rules for planting loans as pure functions: which panel and step belong to a status,
 * how amounts are tidied and interest is calculated, and which records a filter keeps. The step
 * tables come from the finance store, so the tests also fail if those tables stop matching the
 * panels.
 */
import { expect, it } from 'vitest'
import { useFinanceStore } from '@/store/finance.store'
import { createPinia, setActivePinia } from 'pinia'
import { calculateInterest, getPanel, matchesFilter, normalizeInput, getStepNames, getStepNumber } from './planting'

setActivePinia(createPinia())
/**
 * The store is used outside a component, so a Pinia instance must be active before this line.
 */
const { stepStatus, processNode } = useFinanceStore()

// "EFFECTIVE" belongs to step 1 but has no panel. An unknown status gives index -1, hence step 0.
it.each([
  ['', 'form', 1],
  ['CLOSEOFF', 'form', 1],
  ['SUPPLEMENT', 'supplement', 1],
  ['FIRSTSCREEN', 'review', 1],
  ['LOANSIGN', 'signLoan', 2],
  ['GUARANTEESIGN', 'signGuarantee', 3],
  ['GUARANTEEPAY', 'payGuarantee', 4],
  ['DISTRIBUTION', 'payout', 4],
  ['EFFECTIVE', undefined, 1],
  ['SOMETHING', undefined, 0],
])('an application in "%s" shows %s at step %i', (state, panel, step) => {
  expect([getPanel(state), getStepNumber(state, stepStatus)]).toEqual([panel, step])
})

it('has four steps for a guaranteed loan, two for an unsecured one, and none for other types', () => {
  expect(['PROMISE', 'CREDIT', 'PLEDGE'].map((type) => getStepNames(type, processNode).length)).toEqual([4, 2, 0])
})

it.each([
  ['123.456', undefined, '123.46'],
  ['60000', 50_000, '50000.00'],
  ['0', undefined, ''],
  ['', undefined, ''],
])('changes the input "%s" with a maximum of %s to "%s"', (text, max, result) => expect(normalizeInput(text, max)).toBe(result))

// 1000.10 × 4.35 × 7 / 1200 = 25.3775…, rounded to 25.38.
it('calculates interest without rounding errors', () => expect(calculateInterest('1000.10', 4.35, 7)).toBe('25.38'))

const records = [
  { auditStatus: 'FIRSTAUDITING', productName: 'A', dueDay: null },
  { auditStatus: 'FIRSTSCREEN', productName: 'A', dueDay: null },
  { auditStatus: 'SUCCESS', productName: 'A', dueDay: 10 },
  { auditStatus: 'SUCCESS', productName: 'B', dueDay: 11 },
  { auditStatus: 'SUCCESS', productName: 'B', dueDay: null },
  { auditStatus: 'REFUSED', productName: 'B', dueDay: null },
  { auditStatus: 'GIVEUP', productName: 'A', dueDay: null },
]
// "AUDIT" is matched as a part of the status, so it finds FIRSTAUDITING but not FIRSTSCREEN.
// "REFUSED" also covers GIVEUP. The limit of 10 days includes day 10, and records without a due
// day are left out.
it.each([
  [{ state: '', product: '' }, [0, 1, 2, 3, 4, 5, 6]],
  [{ state: 'AUDIT', product: '' }, [0]],
  [{ state: 'REFUSED', product: '' }, [5, 6]],
  [{ state: 'REFUSED', product: 'A' }, [6]],
  [{ state: 'SUCCESS', product: '', dueWithinDays: 10 }, [2]],
])('filters the records with %o, which leaves %o', (filter, expectedIndexes) => {
  expect(records.flatMap((record, index) => (matchesFilter(record, filter) ? index : []))).toEqual(expectedIndexes)
})
