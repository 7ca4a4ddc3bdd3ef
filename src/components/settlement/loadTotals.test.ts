/*
 * Checks the advance on loads, its lower bound and an unknown price.
 */
import { expect, test } from 'vitest'
import { getTotalAdvance } from './loadTotals'

// Two loads are worth 44,000 each; 0.8 of 88,000 is 70,400, minus 120 gives 70,280.
test.each([
  ['a share of the value minus the penalties', [{ penalty: 120 }, {}], 0.8, 70_280],
  ['never negative', [{ penalty: 90_000 }], 0.8, 0],
  ['unknown if a price is missing', [{ price: undefined }, {}], 0.8, undefined],
])('an advance is %s', (_, loads, share, yuan) => {
  expect(
    getTotalAdvance(
      loads.map((load) => ({ pureWeight: 20, price: 2.2, ...load })),
      share,
    ),
  ).toBe(yuan)
})
