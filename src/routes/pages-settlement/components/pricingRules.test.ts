import { expect, test } from 'vitest'
import { allTapped, carTapped, isPositiveNumber } from './pricingRules'

const car = (entryRegistrationNumber: string, trovellApplicationNumber = '', trovellIndicator = '2') => ({
  entryRegistrationNumber,
  trovellApplicationNumber,
  trovellIndicator,
})
const cars = [car('a'), car('b'), car('c', 'TR-1'), car('d', 'TR-1'), car('e', 'TR-2', '0')]

test.each([
  { name: 'a car without protection alone', tapped: 0, before: ['b'], after: ['b', 'a'] },
  { name: 'and off again', tapped: 0, before: ['b', 'a'], after: ['b'] },
  { name: 'all under one protection', tapped: 2, before: ['a'], after: ['a', 'c', 'd'] },
  { name: 'which also leave together', tapped: 3, before: ['c', 'a', 'd'], after: ['a'] },
  { name: 'none whose protection is not open', tapped: 4, before: ['a'], after: ['a'] },
  { name: 'all without protection', tapped: 1, allOfThem: true, before: ['c', 'd'], after: ['c', 'd', 'a', 'b'] },
  { name: 'which leave together too', tapped: 0, allOfThem: true, before: ['a', 'b', 'c', 'd'], after: ['c', 'd'] },
])('a tap takes $name', ({ tapped, allOfThem, before, after }) => expect(carTapped(cars, before, cars[tapped], allOfThem)).toEqual(after))

test('"all" leaves out what may not be priced, and empties a full choice', () => {
  expect(allTapped(cars, ['a'])).toEqual(['a', 'b', 'c', 'd'])
  expect(allTapped(cars, ['a', 'b', 'c', 'd'])).toEqual([])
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
])('"%s" goes to the market: %s', (text, expected) => expect(isPositiveNumber(text)).toBe(expected))
