/*
 * Checks which measurements are shown for a grain, and in which order, by joining each name to its
 * value.
 */
import { expect, test } from 'vitest'
import { getRegisteredQuality } from './registeredQuality'

// Protein of corn and capacity of rice have values, but are left out because those grains' lists
// lack them.
test.each([
  [
    'zero is shown, missing and empty values are not',
    { goodstypename: '玉米', waterContent: 13.8, mildew: 0, capacity: '', protein: 40 },
    ['水分(%)13.8', '生霉粒(%)0'],
  ],
  ['rice has its own measurements', { goodstypename: '糯稻', roughnessRatio: 79, capacity: 700 }, ['出糙率(%)79']],
  ['a grain without a list of measurements shows none', { goodstypename: '大麦', waterContent: 12 }, []],
])('%s', (_, registration, shown) => {
  expect(getRegisteredQuality({ code: 'R1', ...registration }).map(({ name, value }) => name + value)).toEqual(shown)
})
