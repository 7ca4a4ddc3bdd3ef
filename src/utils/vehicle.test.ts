/*
 * Checks the validators of plates and container numbers against tables of accepted and rejected
 * texts, including lower case.
 */
import { expect, test } from 'vitest'
import { isValidContainerNo, isVehicleNumber } from './vehicle'

test.each([
  ['黑A12345', true],
  [' 黑a12b4挂 ', true],
  ['黑A1234O', false],
  ['黑AI2345', false],
  ['黑A12345D', true],
  ['黑AD12345', true],
  ['黑ADB2345', true],
  ['黑A123456', false],
  ['甲A12345', false],
  ['黑A1234', false],
  ['', false],
])('the plate %j is valid: %s', (plate, expected) => {
  expect(isVehicleNumber(plate)).toBe(expected)
})

// The first ten characters of CSQU3054383 add up to 6185, and 6185 % 11 is 3, so the last digit
// must be 3.
test.each([
  ['CSQU3054383', true],
  ['csqu3054383', true],
  ['CSQU3054384', false],
  // The remainder is 10, for which the check digit is 0.
  ['CMAU0000140', true],
  ['CSQ3054383', false],
])('the container number %j is valid: %s', (number, expected) => {
  expect(isValidContainerNo(number)).toBe(expected)
})
