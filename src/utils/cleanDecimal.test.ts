/*
 * Feeds texts as they stand halfway through typing to `cleanDecimal` with three decimals; an empty
 * field stays empty instead of becoming 0.
 */
import { expect, it } from 'vitest'
import { cleanDecimal } from './cleanDecimal'

it('removes characters that an amount can’t contain while the user types', () => {
  const inputs = ['3', '30', '30.', '30。5', '12.3456', '1.2.34', '.5', '007', '0', '1,200吨', '']
  expect(inputs.map((text) => cleanDecimal(text, 3))).toEqual(['3', '30', '30.', '30.5', '12.345', '1.234', '0.5', '7', '0', '1200', ''])
})
