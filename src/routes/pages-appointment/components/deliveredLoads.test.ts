import { expect, it } from 'vitest'
import { byDay, confirmationOf, isFound, lackIn, stateOfLoad, totalOf, withUnit } from './deliveredLoads'
import { dayAndTime, depotText, paidText, staffNames } from './loadSheet'

it.each([
  [1, 'settled'],
  [' 1', 'settled'],
  ['0', 'pendingConfirm'],
  [2, 'pendingSettlement'],
  ['', 'pendingSettlement'],
  [undefined, 'pendingSettlement'],
])('state %s is %s', (state, expected) => expect(stateOfLoad({ state })).toBe(expected))

it('puts the newest day first, and what has none before it', () => {
  const loads = [
    { id: '1', tareTime: '2024-10-07 10:00' },
    { id: '2' },
    { id: '3', settlementDate: '2024-10-08 09:12:00' },
    { id: '4', settlementDate: '2024-10-07' },
  ]
  expect(byDay(loads).map(({ day, loads }) => [day, ...loads.map(({ id }) => id)])).toEqual([
    ['未分组', '2'],
    ['2024-10-08', '3'],
    ['2024-10-07', '1', '4'],
  ])
})

it('finds a load by its day, its seller or its plate', () => {
  const load = { settlementDate: '2024-10-08', grainSeller: '王建国', licensePlateNumber: '黑A12345' }
  expect(['', '10-08', '建国', ' a123 ', '9'].map((keyword) => isFound(load, keyword))).toEqual([true, true, true, true, false])
})

it.each([
  ['2.35元/kg', '2.35', '元/kg'],
  [2.35, '2.35', '元'],
  [0, '0', '元'],
  ['12.5 KG', '12.5', 'KG'],
  ['元', '--', '元'],
  ['', '--', ''],
])('reads %o with its unit', (text, value, unit) => expect(withUnit(text, '元')).toEqual({ value, unit }))

it('adds up amounts however they are written', () => {
  expect(totalOf([{ amountActuallyPaid: 1000.005 }, { amountActuallyPaid: '2,000' }])).toBe('3,000.01')
  expect(totalOf([{ amountActuallyPaid: '1000元' }])).toBe('1,000.00')
  // Whoever agrees to a sum isn't told a smaller one.
  expect(totalOf([{ amountActuallyPaid: '1000元' }, {}])).toBe('--')
})

it('settles each load under its code, its seller and its harvest', () => {
  const sent = confirmationOf({
    code: ' C1',
    salePersonnelSfzh: '23',
    acquisitionInfo: { grainHarvestTime: '2024产季 ' },
    grainCollectionTime: '2023',
  })
  expect(sent).toEqual({ settlementCode: 'C1', identityCardNo: '23', grainCollectionTime: '2024', settlementType: '1', settlementNum: '1' })
  expect(lackIn([sent, { ...sent, identityCardNo: '' }, { ...sent, settlementCode: '' }])).toBe('身份证号不能为空')
  expect(lackIn([sent])).toBeUndefined()
})

it.each([
  ['2024-10-08 9:05', '2024-10-08\n09:05:00'],
  ['2024-10-08T09:05:07.123', '2024-10-08\n09:05:07'],
  ['2024年10月8日', '2024-10-08\n00:00:00'],
  [new Date(2024, 9, 8, 9, 5).getTime(), '2024-10-08\n09:05:00'],
  [new Date(2024, 9, 8, 9, 5).getTime() / 1000, '2024-10-08\n09:05:00'],
  ['soon', '--'],
  ['', '--'],
])('the sheet’s time %s', (value, expected) => expect(dayAndTime(value)).toBe(expected))

it('names people, depots and amounts as the sheet means them', () => {
  expect(['李春梅,张志国', ['李春梅', null, '张志国'], 'null', undefined].map(staffNames)).toEqual([
    '李春梅、张志国',
    '李春梅、张志国',
    '--',
    '--',
  ])
  expect(depotText({ acquisitionInfo: { companyName: '哈尔滨公司' } })).toBe('哈尔滨公司')
  expect(depotText({ settlementInfoDTO: { siteName: '巴彦库' }, acquisitionInfo: { companyName: '哈尔滨公司' } })).toBe(
    '哈尔滨公司 / 巴彦库',
  )
  expect([1000.5, undefined, '待定'].map(paidText)).toEqual(['1,000.50', '0.00', '待定'])
})
