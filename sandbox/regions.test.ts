/*
 * Follows paths of region codes from a province downwards, and checks the names on the way and the
 * number of places at the end.
 */
import { expect, test } from 'vitest'
import { defaultRegionCodes as start } from '@/api/common/regions'
import { getPlaceName, listPlaces } from './regions'

test.each([
  ['a village lies five levels deep', [...start.slice(0, 2), '230126', '230126100', '230126100201'], 0],
  ['a town street has no villages', [...start, `${start[2]}001`], 0],
  ['some cities have no districts', ['440000', '441900'], 0],
])('%s', (_, codes, count) => {
  codes.forEach((code, level) => {
    // At level 0 the parent is undefined, so `listPlaces` returns the provinces.
    expect(listPlaces(codes[level - 1]).map((place) => place.code)).toContain(code)
    expect(getPlaceName(code)).not.toBe('')
  })
  expect(listPlaces(codes.at(-1))).toHaveLength(count)
})
