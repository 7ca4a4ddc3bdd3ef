/*
 * Checks how taps change the chosen loads and which typed prices count as valid. The selection
 * tests share one list of five loads, and each passes its own earlier choice, so no case depends
 * on another.
 */
import { expect, test } from 'vitest'
import { toggleAllLoads, toggleLoad, isPositiveNumber } from './pricingRules'

/**
 * By default a load has no protection; its indicator 2 then doesn't matter.
 */
const createLoad = (entryRegistrationNumber: string, trovellApplicationNumber = '', trovellIndicator = '2') => ({
  entryRegistrationNumber,
  trovellApplicationNumber,
  trovellIndicator,
})
/**
 * c and d share TR-1 and so change together; e has indicator 0, so it can't be priced.
 */
const loads = [createLoad('a'), createLoad('b'), createLoad('c', 'TR-1'), createLoad('d', 'TR-1'), createLoad('e', 'TR-2', '0')]

// `tapped` is an index into `loads`. Newly selected codes go to the end, so the order in `after`
// matters.
test.each([
  { name: 'selects a load without protection', tapped: 0, before: ['b'], after: ['b', 'a'] },
  { name: 'deselects it again', tapped: 0, before: ['b', 'a'], after: ['b'] },
  { name: 'selects all loads under the same protection', tapped: 2, before: ['a'], after: ['a', 'c', 'd'] },
  { name: 'deselects them together', tapped: 3, before: ['c', 'a', 'd'], after: ['a'] },
  { name: 'ignores a load whose protection can’t be priced', tapped: 4, before: ['a'], after: ['a'] },
  {
    name: 'selects all loads without protection where they must be priced together',
    tapped: 1,
    mustPriceAllTogether: true,
    before: ['c', 'd'],
    after: ['c', 'd', 'a', 'b'],
  },
  { name: 'deselects those together too', tapped: 0, mustPriceAllTogether: true, before: ['a', 'b', 'c', 'd'], after: ['c', 'd'] },
])('a tap $name', ({ tapped, mustPriceAllTogether, before, after }) =>
  expect(toggleLoad(loads, before, loads[tapped], mustPriceAllTogether)).toEqual(after),
)

test('"all" leaves out loads that can’t be priced, and clears a full selection', () => {
  expect(toggleAllLoads(loads, ['a'])).toEqual(['a', 'b', 'c', 'd'])
  // Four chosen codes equal the four loads that can be priced, so the choice is cleared.
  expect(toggleAllLoads(loads, ['a', 'b', 'c', 'd'])).toEqual([])
})

test.each([
  ['2300', true],
  ['2300.5', true],
  ['', false],
  ['0', false],
  ['-5', false],
  ['2300.', false],
  ['2,300', false],
  ['1e4', false],
])('"%s" is a valid price: %s', (text, expected) => expect(isPositiveNumber(text)).toBe(expected))
