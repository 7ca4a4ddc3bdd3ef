/*
 * Checks the advance on loads that share a default weight and price.
 */
import { expect, test } from 'vitest'
import { totalAdvance } from './weights'

test.each([
  ['a share of the worth, less the penalties', [{ penalty: 120 }, {}], 0.8, 70_280],
  ['nothing below nothing', [{ penalty: 90_000 }], 0.8, 0],
  ['unknown while a price is open', [{ price: undefined }, {}], 0.8, undefined],
])('an advance is %s', (_, loads, share, yuan) => {
  // The row is spread last, so an explicit `price: undefined` replaces the default 2.2.
  expect(
    totalAdvance(
      loads.map((load) => ({ pureWeight: 20, price: 2.2, ...load })),
      share,
    ),
  ).toBe(yuan)
})
