/*
 * Checks how delivered loads are sorted into states and days, searched, totalled and turned into
 * settlement requests, and how the settlement sheet writes its values. Each test passes literal
 * loads or values straight to the functions and compares what they return. No data is shared, so
 * the tests don't depend on their order.
 */
import { expect, it } from 'vitest'
import {
  groupByDay,
  createConfirmation,
  matchesKeyword,
  findMissingFieldMessage,
  getSettlementState,
  getTotalAmount,
  splitUnit,
} from './deliveredLoads'
import { formatDayAndTime, formatDepot, formatPaidAmount, formatStaffNames } from './settlementSheet'

it.each([
  [1, 'settled'],
  [' 1', 'settled'],
  ['0', 'pendingConfirm'],
  [2, 'pendingSettlement'],
  ['', 'pendingSettlement'],
  [undefined, 'pendingSettlement'],
])('the state code %s means %s', (state, expected) => expect(getSettlementState({ state })).toBe(expected))

it('sorts the days newest first, after the loads without a date', () => {
  const loads = [
    { id: '1', tareTime: '2024-10-07 10:00' },
    { id: '2' },
    { id: '3', settlementDate: '2024-10-08 09:12:00' },
    { id: '4', settlementDate: '2024-10-07' },
  ]
  // Loads 1 and 4 share a day although one has only a tareTime with hours, because getDay keeps
  // the first 10 characters. Within a day the input order stays.
  expect(groupByDay(loads).map(({ day, loads }) => [day, ...loads.map(({ id }) => id)])).toEqual([
    ['未分组', '2'],
    ['2024-10-08', '3'],
    ['2024-10-07', '1', '4'],
  ])
})

it('finds a load by day, seller or plate', () => {
  const load = { settlementDate: '2024-10-08', grainSeller: '王建国', licensePlateNumber: '黑A12345' }
  expect(['', '10-08', '建国', ' a123 ', '9'].map((keyword) => matchesKeyword(load, keyword))).toEqual([true, true, true, true, false])
})

it.each([
  ['2.35元/kg', '2.35', '元/kg'],
  [2.35, '2.35', '元'],
  [0, '0', '元'],
  ['12.5 KG', '12.5', 'KG'],
  ['元', '--', '元'],
  ['', '--', ''],
])('splits %o into value and unit', (text, value, unit) => expect(splitUnit(text, '元')).toEqual({ value, unit }))

it('adds up amounts in all notations', () => {
  // The sum is 3000.005, which must round up to 3000.01. The comma in the second amount must not
  // cut it to 2.
  expect(getTotalAmount([{ amountActuallyPaid: 1000.005 }, { amountActuallyPaid: '2,000' }])).toBe('3,000.01')
  expect(getTotalAmount([{ amountActuallyPaid: '1000元' }])).toBe('1,000.00')
  // The seller agrees to the total. If an amount is missing, show no total, because it would be too low.
  expect(getTotalAmount([{ amountActuallyPaid: '1000元' }, {}])).toBe('--')
})

it('confirms each load with its code, its seller and its harvest year', () => {
  const confirmation = createConfirmation({
    code: ' C1',
    salePersonnelSfzh: '23',
    acquisitionInfo: { grainHarvestTime: '2024产季 ' },
    grainCollectionTime: '2023',
  })
  // The harvest year of acquisitionInfo goes before grainCollectionTime, so 2024 wins over 2023,
  // without its suffix and spaces.
  expect(confirmation).toEqual({
    settlementCode: 'C1',
    identityCardNo: '23',
    grainCollectionTime: '2024',
    settlementType: '1',
    settlementNum: '1',
  })
  // The last entry lacks its code too, but the message is that of the first incomplete entry.
  expect(findMissingFieldMessage([confirmation, { ...confirmation, identityCardNo: '' }, { ...confirmation, settlementCode: '' }])).toBe(
    '身份证号不能为空',
  )
  expect(findMissingFieldMessage([confirmation])).toBeUndefined()
})

// One moment in milliseconds and in seconds must give the same text. Both are built in local time,
// where month 9 is October.
it.each([
  ['2024-10-08 9:05', '2024-10-08\n09:05:00'],
  ['2024-10-08T09:05:07.123', '2024-10-08\n09:05:07'],
  ['2024年10月8日', '2024-10-08\n00:00:00'],
  [new Date(2024, 9, 8, 9, 5).getTime(), '2024-10-08\n09:05:00'],
  [new Date(2024, 9, 8, 9, 5).getTime() / 1000, '2024-10-08\n09:05:00'],
  ['soon', '--'],
  ['', '--'],
])('formats the time %s of the settlement sheet', (value, expected) => expect(formatDayAndTime(value)).toBe(expected))

it('formats the staff, the depot and the amount of the settlement sheet', () => {
  expect(['李春梅,张志国', ['李春梅', null, '张志国'], 'null', undefined].map(formatStaffNames)).toEqual([
    '李春梅、张志国',
    '李春梅、张志国',
    '--',
    '--',
  ])
  expect(formatDepot({ acquisitionInfo: { companyName: '哈尔滨公司' } })).toBe('哈尔滨公司')
  expect(formatDepot({ settlementInfoDTO: { siteName: '巴彦库' }, acquisitionInfo: { companyName: '哈尔滨公司' } })).toBe(
    '哈尔滨公司 / 巴彦库',
  )
  expect([1000.5, undefined, '待定'].map(formatPaidAmount)).toEqual(['1,000.50', '0.00', '待定'])
})
