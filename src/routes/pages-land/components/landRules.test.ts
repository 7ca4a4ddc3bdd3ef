/*
 * Covers the formats of areas and codes, the rules that depend on the contract type, and the order
 * in which plot errors are found. The form and plot cases start from valid input and change a few
 * fields, so an expected error follows from those changes.
 */
import { expect, it } from 'vitest'
import type { Plot } from '@/api/land'
import { isValidArea, isCertificateCode, getLandErrors, getPlotsError } from './landRules'

it('accepts areas with at most two decimals, and certificate codes without four zeros in a row', () => {
  const areas = ['0', '12', '12.5', '0.50', '00', '012', '1.234', '.5', '1.', '-1', ' 1', '']
  expect(areas.filter(isValidArea)).toEqual(['0', '12', '12.5', '0.50'])
  // After two valid codes come two that contain 0000, one that ends in X, and one with only 17
  // digits before the letter.
  const codes = [
    '231221100201011002J',
    '231221100201011002Q',
    '231221100201010000J',
    '231221000001011002J',
    '231221100201011002X',
    '23122110020101102J',
  ]
  expect(codes.filter(isCertificateCode)).toEqual(['231221100201011002J', '231221100201011002Q'])
})

it('requires less for land without a certificate, but still checks an identity number that is filled in', () => {
  const input = { contractor: '孙长贵', idCardNum: '', landContractManagementCode: '', totalArea: '12', totalPlotCnt: '1' }
  // `getLandErrors` returns an entry for every field, which is false if the field passes, so only
  // entries with a text are kept.
  const errorsWith = (changes: object) =>
    Object.entries(getLandErrors({ ...input, contractType: '2', ...changes })).filter(([, text]) => text)
  expect(errorsWith({})).toEqual([])
  // The first 17 digits equal those of the number accepted below; only the final check character
  // differs, 1 instead of X.
  expect(errorsWith({ idCardNum: '110105194912310021' })).toEqual([['idCardNum', '身份证号不正确']])
  expect(errorsWith({ contractType: '1', idCardNum: '11010519491231002X' })).toEqual([
    ['landContractManagementCode', '土地承包经营权代码不能为空'],
  ])
  expect(errorsWith({ contractType: '1', landContractManagementCode: '231221100201011002J' })).toEqual([['idCardNum', '身份证号不能为空']])
})

// Messages count plots from 1. The area 0 in the third case is a falsy number and is therefore
// reported as missing.
it.each([
  ['checks codes before areas', '1', [{ plotArea: '' }, { plotCode: '' }], '请输入第2地块权代码'],
  ['a code with missing digits', '1', [{}, { plotCode: '2312210000010010011' }], '第2地块权代码格式不正确'],
  ['requires no codes without a certificate', '2', [{ plotCode: '' }, { plotArea: 0 }], '请输入第2地块土地面积'],
  ['an invalid area', '3', [{ plotArea: '1.234' }], '第1地块土地面积必须是数字且最多两位小数'],
  [
    'checks only plots that are planted and not locked',
    '1',
    [
      { plotArea: '', plant: false },
      { plotCode: '', lock: true },
    ],
    undefined,
  ],
])('plots: %s', (_case, contractType, changes: Partial<Plot>[], error) => {
  const plot = { id: '', plotCode: '2312211002010010011', plotArea: 12.5, basicFarmland: true, plant: true, lock: false, source: '1' }
  expect(
    getPlotsError(
      changes.map((change) => ({ ...plot, ...change })),
      contractType,
    ),
  ).toBe(error)
})
