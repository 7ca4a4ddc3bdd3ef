/*
 * Checks that versions are compared part by part as numbers, so 10 is above 9, and that unreadable
 * ones give false.
 */
import { expect, it } from 'vitest'
import { isNewerVersion } from './isNewerVersion'

it.each([
  ['1.3.0', '1.2.9', true],
  ['1.10.0', '1.9.0', true],
  ['2.0.0', '1.9.9', true],
  ['1.2.9', '1.2.9', false],
  ['1.9.9', '1.10.0', false],
  ['', '1.0.0', false],
  ['[object Object]', '1.0.0', false],
  ['2.x.0', '1.0.0', false],
])('version %j is newer than %s: %s', (version, installed, newer) => {
  expect(isNewerVersion(version, installed)).toBe(newer)
})
