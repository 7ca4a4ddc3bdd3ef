import { expect, it } from 'vitest'
import { applicationFrom, emptyApplication, errorsOf, isSaved, requestFrom, setDelegation, setDelivery } from './cooperationForm'

it.each([
  ['0', '请输入1至9999999999的整数'],
  ['10000000000', '请输入1至9999999999的整数'],
  ['', '请输入计划合作数量（吨）'],
  ['1', false],
  ['9999999999', false],
])('a quantity of "%s" gives %s', (planAmount, error) => {
  expect(errorsOf({ ...emptyApplication(), planAmount }).amount).toBe(error)
})

it('grain is brought within the time of the delegation, also when that changes', () => {
  const form = emptyApplication()
  setDelegation(form, ['2026-01-01', '2026-12-31'])
  setDelivery(form, ['2026-10-01', '2026-11-30'])
  setDelegation(form, ['2026-02-01', '2026-12-31'])
  expect(form.food).toBe('2026-10-01至2026-11-30')
  setDelegation(form, ['2026-02-01', '2026-10-31'])
  expect([form.food, form.enterDate, form.outerDate]).toEqual(['', '', ''])
})

it('wants time that is still to come', () => {
  const form = emptyApplication()
  setDelegation(form, ['2025-01-01', '9999-12-31'])
  setDelivery(form, ['2025-01-01', '2025-11-30'])
  expect(errorsOf(form)).toMatchObject({ delegation: false, delivery: '进粮期限已过，请重新选择' })
})

it('comes back from the backend as it was sent', () => {
  const form = { ...emptyApplication(), planAmount: '350', check: ['collection' as const, 'storge' as const], isHypoth: 0 as const }
  const sent = requestFrom(form, '7')
  expect(sent).toMatchObject({ id: 7, isHypoth: false, collection: 1, storge: 1 })
  expect(sent).not.toHaveProperty('drying')
  expect(applicationFrom({ ...sent, planAmount: 350 })).toEqual(form)
})

it('counts as saved only with every change in it', () => {
  const sent = requestFrom({ ...emptyApplication(), planAmount: '350', check: ['storge', 'collection'] }, '7')
  const held = { ...sent, planAmount: 350, collection: 1, storge: 1 }
  expect(isSaved(held, sent)).toBe(true)
  expect(isSaved({ ...held, partyaEmail: 'li@example.com' }, sent)).toBe(false)
  expect(isSaved({ ...held, drying: 1 }, sent)).toBe(false)
})
