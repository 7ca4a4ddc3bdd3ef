/*
 * Checks which quantities the pricing page offers, how they are named and how their tonnes add up.
 * The tests share one list that mixes two protections with two other quantities, keyed by
 * `addOptionKeys` as the file loads.
 */
import { expect, test } from 'vitest'
import { getOptionName, filterOptions, getTotalQuantity, addOptionKeys } from './summerOptions'

/**
 * An option without a `deliveryNo` gets its index in the key instead, hence '3-1' and '2-3'.
 */
const options = addOptionKeys([
  { type: '1', deliveryNo: 'TR-1', contractNo: 'XQ', quantity: 30 },
  { type: '3', deliveryNo: '', contractNo: 'XQ', quantity: 60 },
  { type: '1', deliveryNo: 'TR-2', contractNo: 'XQ', quantity: 20.1 },
  { type: '2', deliveryNo: '', contractNo: 'XQ', quantity: 10 },
])

test.each([
  {
    from: 'the list of pricings',
    pageFilter: { operationType: '2', type: '2', deliveryNumber: '' },
    keys: ['1-TR-1', '3-1', '1-TR-2', '2-3'],
  },
  { from: 'grain without protection', pageFilter: { operationType: '1', type: '1', deliveryNumber: '' }, keys: ['3-1', '2-3'] },
  { from: 'one protection', pageFilter: { operationType: '1', type: '1', deliveryNumber: 'TR-2' }, keys: ['1-TR-2'] },
  { from: 'the contract', pageFilter: { operationType: '1', type: '2' }, keys: ['1-TR-1', '3-1', '1-TR-2', '2-3'] },
])('opened from $from, the page offers $keys', ({ pageFilter, keys }) =>
  expect(filterOptions(options, pageFilter).map(({ key }) => key)).toEqual(keys),
)

test('protections are numbered separately from other quantities', () => {
  // TR-2 is third in the list but is named Trovell-2, because only protections are counted.
  expect(options.map((option) => getOptionName(option, options))).toEqual(['Trovell-1', '不含Trovell点价', 'Trovell-2', '不含Trovell点价'])
})

// One invalid quantity makes the whole total undefined, and an empty choice gives undefined rather
// than 0.
test.each([
  [[30, 20.1], 50.1],
  [[0.1, 0.2], 0.3],
  [[30, '0'], undefined],
  [[30, ''], undefined],
  [[30, '-5'], undefined],
  [[], undefined],
])('%j tonnes add up to %s', (quantities, sum) =>
  expect(getTotalQuantity(quantities.map((quantity) => ({ ...options[0], quantity })))).toBe(sum),
)
