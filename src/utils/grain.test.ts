/*
 * Checks how a grain's name leads to its kind and quality columns, and which picture is chosen.
 */
import { expect, test } from 'vitest'
import { getGrainEnum, getGrainType, getImgSrc } from './grain'

// The two common columns are counted too: 2 + 6 = 8 for corn.
test.each([
  ['玉米', 1, 8],
  ['黄大豆', 2, 9],
  ['粳稻', 3, 6],
  ['大豆', false, 0],
  ['鲜食玉米', false, 0],
])('%s has the grain kind %s and %d quality columns', (name, kind, columns) => {
  expect(getGrainEnum(name)).toBe(kind)
  expect(getGrainType(name)).toHaveLength(columns)
})

test('returns no columns without a name', () => {
  expect([getGrainType(), getGrainType(1)]).toEqual([[], []])
})

// The parent id wins over the name, and an unknown id such as 7 gives the default picture although
// the name is known.
test.each([
  [{ grainCategoryParentId: '2', grainCategoryDesc: '玉米' }, 'shuidao'],
  [{ grainCategoryParentId: 7, grainCategoryDesc: '玉米' }, 'dadou'],
  [{ grainCategoryDesc: '杂粮' }, 'zaliang'],
  [{}, 'dadou'],
])('returns the picture of %o', (grain, picture) => {
  expect(getImgSrc(grain)).toMatch(new RegExp(`/static/grain/${picture}\\.svg$`))
})
