/*
 * Checks that a choice survives the trip through JSON text, and that codes and weight come from
 * `cars` if it has entries, otherwise from `codeList` and `pricingWeight`.
 */
import { expect, it } from 'vitest'
import { getLoadCodes, readChoice, getTotalTonnes } from './settlementChoice'

// R3 has no weight and adds nothing; 0.1 + 0.2 must give exactly 0.3.
it.each([
  ['chosen loads', { cars: [{ code: 'R1', pureWeight: 0.1 }, { code: 'R2', pureWeight: '0.2' }, { code: 'R3' }] }, ['R1', 'R2', 'R3'], 0.3],
  ['loads of a contract', { cars: [{ entryRegistrationNumber: 'R1', pureWeight: 12 }] }, ['R1'], 12],
  ['a contract', { cars: [], codeList: ['R1', 'R2'], pricingWeight: 60.6 }, ['R1', 'R2'], 60.6],
])('reads the numbers and the weight of %s', (_case, choice, codes, weight) => {
  const parsedChoice = readChoice(JSON.stringify(choice))
  expect([getLoadCodes(parsedChoice), getTotalTonnes(parsedChoice)]).toEqual([codes, weight])
})

it.each([undefined, '{"cars":', 'null', '5', '{"cars":"x"}'])('reads %s as an empty choice', (text) => {
  expect(readChoice(text)).toMatchObject({ cars: [] })
})
