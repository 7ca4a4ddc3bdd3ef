import { expect, it } from 'vitest'
import { useFinanceStore } from '@/store/finance.store'
import { createPinia, setActivePinia } from 'pinia'
import { interestOf, panelOf, passes, settled, stepNames, stepOf } from './planting'

setActivePinia(createPinia())
const { stepStatus, processNode } = useFinanceStore()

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
  expect([panelOf(state), stepOf(state, stepStatus)]).toEqual([panel, step])
})

it('a guaranteed loan has four steps, one on credit two, another kind none', () => {
  expect(['PROMISE', 'CREDIT', 'PLEDGE'].map((type) => stepNames(type, processNode).length)).toEqual([4, 2, 0])
})

it.each([
  ['123.456', undefined, '123.46'],
  ['60000', 50_000, '50000.00'],
  ['0', undefined, ''],
  ['', undefined, ''],
])('what is typed as "%s" with a limit of %s becomes "%s"', (text, most, result) => expect(settled(text, most)).toBe(result))

it('interest is exact', () => expect(interestOf('1000.10', 4.35, 7)).toBe('25.38'))

const records = [
  { auditStatus: 'FIRSTAUDITING', productName: 'A', dueDay: null },
  { auditStatus: 'FIRSTSCREEN', productName: 'A', dueDay: null },
  { auditStatus: 'SUCCESS', productName: 'A', dueDay: 10 },
  { auditStatus: 'SUCCESS', productName: 'B', dueDay: 11 },
  { auditStatus: 'SUCCESS', productName: 'B', dueDay: null },
  { auditStatus: 'REFUSED', productName: 'B', dueDay: null },
  { auditStatus: 'GIVEUP', productName: 'A', dueDay: null },
]
it.each([
  [{ state: '', product: '' }, [0, 1, 2, 3, 4, 5, 6]],
  [{ state: 'AUDIT', product: '' }, [0]],
  [{ state: 'REFUSED', product: '' }, [5, 6]],
  [{ state: 'REFUSED', product: 'A' }, [6]],
  [{ state: 'SUCCESS', product: '', within: 10 }, [2]],
])('%o leaves the records %o', (filter, left) => {
  expect(records.flatMap((record, index) => (passes(record, filter) ? index : []))).toEqual(left)
})
