/*
 * These tests check how a truck form is created, empty or as a copy, and which of its fields
 * `getDriverErrors` rejects.
 */
import { expect, test } from 'vitest'
import { carTypeName, createDriverForm, getDriverErrors } from './driverForm'

/**
 * The keys are numbers while the form holds text, and the spaces around the second name check that
 * the default type is found after trimming.
 */
const types = [
  { key: 1, value: '自卸车' },
  { key: 2, value: ' 板车 ' },
]

test('a new truck gets the default type, a copy the fields of the original except past days', () => {
  expect(createDriverForm(types).carType).toBe('2')
  const original = {
    driver: '王师傅',
    carType: 1,
    carNumber: '黑A12345',
    predictStartDate: '2096-12-01 00:00:00',
    predictEndDate: '2096-12-02 23:59:59',
  }
  expect(createDriverForm(types, original)).toMatchObject({
    driver: '王师傅',
    carType: '1',
    arrivalPeriod: ['2096-12-01', '2096-12-02'],
    sealNo: '',
  })
  // One day before today empties the whole period, although its last day is still far ahead.
  expect(createDriverForm(types, { ...original, predictStartDate: '2026-10-01 00:00:00' }).arrivalPeriod).toEqual([])
  // Type 7 isn't in the list, so its key is shown instead of a name.
  expect([carTypeName(types, '1'), carTypeName(types, 7)]).toEqual(['自卸车', '7'])
})

// An empty `carType` is never reported here, since the form starts with the default type. The
// periods hold 'a' and 'b' because `getDriverErrors` only counts the entries.
test.each([
  ['reports every missing field', {}, ['driver', 'carNumber', 'arrivalPeriod'], false],
  ['rejects an invalid plate', { driver: '王', carNumber: '黑A1', arrivalPeriod: ['a', 'b'] }, ['carNumber'], false],
  ['accepts any plate for a ship', { driver: '王', carNumber: '龙江7', carType: '16', arrivalPeriod: ['a', 'b'] }, [], false],
  [
    'ignores container numbers if the order has no containers',
    { driver: '王', carNumber: '黑A12345', arrivalPeriod: ['a', 'b'], containerNo: 'X' },
    [],
    false,
  ],
  [
    'rejects an invalid container number',
    { driver: '王', carNumber: '黑A12345', arrivalPeriod: ['a', 'b'], containerNo2: 'CSQU3054384' },
    ['containerNo2'],
    true,
  ],
])('%s', (_, fields, invalidFields, hasContainers) => {
  const errors = getDriverErrors({ ...createDriverForm(types), ...fields }, hasContainers)
  // Keeps the names of the fields with an error, in the order in which `getDriverErrors` returns
  // them.
  expect(Object.entries(errors).flatMap(([field, error]) => (error ? [field] : []))).toEqual(invalidFields)
})
