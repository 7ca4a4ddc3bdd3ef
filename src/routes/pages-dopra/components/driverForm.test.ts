import { expect, test } from 'vitest'
import { carTypeName, driverFaults, driverForm } from './driverForm'

const types = [
  { key: 1, value: '自卸车' },
  { key: 2, value: ' 板车 ' },
]

test('a new truck is of the usual type, a copied one like the other', () => {
  expect(driverForm(types).carType).toBe('2')
  const like = {
    driver: '王师傅',
    carType: 1,
    carNumber: '黑A12345',
    predictStartDate: '2096-12-01 00:00:00',
    predictEndDate: '2096-12-02 23:59:59',
  }
  expect(driverForm(types, like)).toMatchObject({ driver: '王师傅', carType: '1', days: ['2096-12-01', '2096-12-02'], sealNo: '' })
  expect(driverForm(types, { ...like, predictStartDate: '2026-10-01 00:00:00' }).days).toEqual([])
  expect([carTypeName(types, '1'), carTypeName(types, 7)]).toEqual(['自卸车', '7'])
})

test.each([
  ['all that is missing', {}, ['driver', 'carNumber', 'days'], false],
  ['a plate that is none', { driver: '王', carNumber: '黑A1', days: ['a', 'b'] }, ['carNumber'], false],
  ['a ship has no plate', { driver: '王', carNumber: '龙江7', carType: '16', days: ['a', 'b'] }, [], false],
  ['containers only where there are some', { driver: '王', carNumber: '黑A12345', days: ['a', 'b'], containerNo: 'X' }, [], false],
  ['a wrong container', { driver: '王', carNumber: '黑A12345', days: ['a', 'b'], containerNo2: 'CSQU3054384' }, ['containerNo2'], true],
])('%s', (_, fields, wrong, inContainers) => {
  const faults = driverFaults({ ...driverForm(types), ...fields }, inContainers)
  expect(Object.entries(faults).flatMap(([field, fault]) => (fault ? [field] : []))).toEqual(wrong)
})
