/*
 * Checks how numbered laboratory results become display rows, and how a grade code becomes a name.
 */
import { expect, test } from 'vitest'
import { getGradeName, getQualityResults } from './assay'

const namesAndValues = (assay: Parameters<typeof getQualityResults>[0]) => getQualityResults(assay).map(({ name, value }) => [name, value])

test('each kind of goods has its own rows, whatever names the laboratory uses', () => {
  const hulls = {
    goods: '大豆豆皮',
    qsCode1Name: '水分',
    qsCode1Value: 0,
    qsCode2Name: '转基因',
    qsCode2Value: '否',
    qsCode3Name: '蛋白',
    qsCode3Value: 40,
  }
  // The zero stays visible as "0", the missing "杂质" keeps a row without a value, and "蛋白" is
  // dropped because hulls have no such row.
  expect(namesAndValues(hulls)).toEqual([
    ['水分', '0'],
    ['杂质', undefined],
    ['转基因', '否'],
  ])
  // Both names end up as "破碎粒"; the last result wins, so 2 is shown instead of 1.
  const corn = { goods: '玉米潮粮', qsCode4Name: '破碎粒', qsCode4Value: 1, qsCode19Name: '破碎', qsCode19Value: 2 }
  expect(namesAndValues(corn).at(-1)).toEqual(['破碎粒', '2'])
})

test('other goods show those of the first eight results that have a name', () => {
  // The third name is empty. It is removed after the cut to eight, so result 9 doesn't move up.
  const fields = Array.from({ length: 10 }, (_, index) => [`qsCode${index + 1}Name`, index === 2 ? '' : `质标${index + 1}`])
  expect(getQualityResults({ goods: '高粱', ...Object.fromEntries(fields) }).map(({ name }) => name)).toEqual(
    [1, 2, 4, 5, 6, 7, 8].map((number) => `质标${number}`),
  )
})

test('moisture is never deducted from the weight', () => {
  const assay = { qsCode1Name: '水分', qsCode1WeightKzsl: 30, qsCode2Name: '杂质', qsCode2WeightKzsl: 20 }
  expect(getQualityResults(assay).map(({ weightDeduction }) => weightDeduction)).toEqual([undefined, '20'])
})

// Only the last character counts: "10" is read as 0, which has no grade.
test.each([
  ['G2', '二等'],
  ['6', '等外'],
  ['10', ''],
  ['8', ''],
  [undefined, ''],
])('grade code %s is "%s"', (gradecode, grade) => {
  expect(getGradeName({ gradecode })).toBe(grade)
})
