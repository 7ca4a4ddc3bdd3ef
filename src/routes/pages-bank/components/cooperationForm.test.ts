/*
 * Checks the cooperation form from input to storage: the limits of its fields, the dependence of
 * the delivery period on the storage period, and the conversion to a request and back. isSaved
 * builds on both conversions, so a field lost in either would spoil its comparison.
 */
import { expect, it } from 'vitest'
import {
  toApplication,
  createEmptyApplication,
  getApplicationErrors,
  isSaved,
  toRequest,
  setStoragePeriod,
  setDeliveryPeriod,
} from './cooperationForm'

it.each([
  ['0', '请输入1至9999999999的整数'],
  ['10000000000', '请输入1至9999999999的整数'],
  ['', '请输入计划合作数量（吨）'],
  ['1', false],
  ['9999999999', false],
])('a quantity of "%s" gives %s', (planAmount, error) => {
  // Only `amount` is compared, because the rest of an empty form has errors of its own. `false`
  // means no error.
  expect(getApplicationErrors({ ...createEmptyApplication(), planAmount }).amount).toBe(error)
})

it('clears the delivery period when it is no longer within the delegation period', () => {
  const form = createEmptyApplication()
  setStoragePeriod(form, ['2026-01-01', '2026-12-31'])
  setDeliveryPeriod(form, ['2026-10-01', '2026-11-30'])
  setStoragePeriod(form, ['2026-02-01', '2026-12-31'])
  expect(form.food).toBe('2026-10-01至2026-11-30')
  // The delivery period ends on 30 November, after the new last day of 31 October, so its text and
  // both dates are cleared together.
  setStoragePeriod(form, ['2026-02-01', '2026-10-31'])
  expect([form.food, form.enterDate, form.outerDate]).toEqual(['', '', ''])
})

it('rejects periods that have ended', () => {
  const form = createEmptyApplication()
  setStoragePeriod(form, ['2025-01-01', '9999-12-31'])
  setDeliveryPeriod(form, ['2025-01-01', '2025-11-30'])
  expect(getApplicationErrors(form)).toMatchObject({ delegation: false, delivery: '进粮期限已过，请重新选择' })
})

it('restores an application from the backend as it was sent', () => {
  // `check` follows the order of `services`, in which toApplication rebuilds it; another order
  // would fail the comparison below.
  const form = { ...createEmptyApplication(), planAmount: '350', check: ['collection' as const, 'storge' as const], isHypoth: 0 as const }
  const request = toRequest(form, '7')
  expect(request).toMatchObject({ id: 7, isHypoth: false, collection: 1, storge: 1 })
  expect(request).not.toHaveProperty('drying')
  expect(toApplication({ ...request, planAmount: 350 })).toEqual(form)
})

it('counts as saved only if the backend has every changed field', () => {
  // Here `check` is in reverse order, which must not matter to isSaved.
  const request = toRequest({ ...createEmptyApplication(), planAmount: '350', check: ['storge', 'collection'] }, '7')
  const savedDetail = { ...request, planAmount: 350, collection: 1, storge: 1 }
  expect(isSaved(savedDetail, request)).toBe(true)
  expect(isSaved({ ...savedDetail, partyaEmail: 'li@example.com' }, request)).toBe(false)
  expect(isSaved({ ...savedDetail, drying: 1 }, request)).toBe(false)
})
