/*
 * Checks the formatting functions with tables of inputs and expected results. The functions differ
 * in what they return for zero and missing values, and the tables pin these differences down:
 * `toBe` tells the number 0 from the text "0.00". Most expected dates are built from local fields,
 * so they follow the time zone of the machine.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  amount,
  commonFunc,
  cutNum,
  date,
  formatThousands,
  formatAmount,
  formatDate,
  FormatNumberNo,
  formatterDeliveryNum,
  getThisMonth,
  maskString,
  number,
  percent,
  readMoment,
  unitConversion,
  formatYuan,
} from './format'

afterEach(() => void vi.useRealTimers())

test.each([
  [formatAmount(1234.567, 2, '￥'), '￥1,234.57'],
  [formatAmount('12.5元'), '12.50'],
  [formatAmount(0), '0.00'],
  [formatAmount(-1234.5), '-1,234.50'],
  [formatAmount(1200, 2, '', '--', false), '1,200'],
  [formatAmount(1234.5, 4, '', '--', false), '1,234.5'],
  [formatAmount(1200, 0, '', '--', false), '1,200'],
  [formatAmount(''), '--'],
  [formatAmount(null, 2, '￥', '暂无'), '暂无'],

  [formatYuan(1234567.5), '￥1,234,567.50'],
  [formatYuan('0'), '￥0.00'],
  [formatYuan(-18.4), '-￥18.40'],
  [formatYuan(undefined), '--'],
  [formatYuan(1.005), '￥1.01'],
  [formatYuan(Infinity), '--'],
  [FormatNumberNo(-8.345), '-8.35'],
  [cutNum(0.0000001), '0.00'],

  [FormatNumberNo(0, 4), '0.00'],
  [FormatNumberNo(undefined), '0.00'],
  [FormatNumberNo('1234567.8'), '1,234,567.80'],
  [FormatNumberNo(1234567, 0), '1234567'],

  [unitConversion(1500), 1.5],
  [unitConversion('2345678'), 2345.678],
  [unitConversion('--'), 0],
  [unitConversion(1500, 3, false), '1.500'],

  [maskString('13945678901', 3, 4), '139****8901'],
  [maskString('123456', 2, 4), '123456'],
  [maskString(null, 2, 4), ''],

  [commonFunc.formatMoney(999), '999'],
  [commonFunc.formatMoney('1234.50'), '1,234.50'],
  [commonFunc.formatMoney(1234567.891234), '1,234,567.891234'],
  [commonFunc.addDefaultVal(0, '暂无'), '暂无'],

  [formatterDeliveryNum('QH20261003-24-TR-1007'), 'TR-1007'],
  [formatterDeliveryNum('TR1007'), 'TR1007'],
  [formatterDeliveryNum(undefined), ''],
])('formats for texts and forms: %s', (result, expected) => {
  expect(result).toBe(expected)
})

// Zero, null and "--" skip the formatting, so they come back as a number or unchanged. "1,234.5"
// isn't grouped twice, because only the digits before the first comma are matched.
test.each<[typeof amount, string | number | null | undefined, unknown]>([
  [amount, 1234, '1,234.00'],
  [amount, 1234.5, '1,234.50'],
  [amount, '1234.567', '1,234.567'],
  [amount, -0.5, '-0.50'],
  [amount, 0, 0],
  [amount, null, 0],
  [amount, '--', '--'],
  [number, 1234567, '1,234,567'],
  [number, '1234.50', '1,234.50'],
  [number, '0012.5', '12.5'],
  [number, '', ''],
  [formatThousands, '1,234.5', '1,234.5'],
  [formatThousands, 12345.678, '12,345.678'],
  [formatThousands, '', 0],
  [cutNum, 3141.59265, '3,141.59'],
  [cutNum, 0, 0],
])('formats for templates: %o of %s', (filter, value, result) => {
  expect(filter(value)).toBe(result)
})

test('converts ratios to percentages without binary rounding errors', () => {
  // 1.005 * 100 is 100.49999999999999 in binary; rounding to 15 digits gives 100.5.
  expect([0.25, 0.3, 0.07, 1.005, 0, null].map(percent)).toEqual(['25%', '30%', '7%', '100.5%', 0, null])
})

test('formats dates, timestamps and texts in the phone’s time zone', () => {
  const moment = new Date(2024, 2, 5, 8, 9, 7)
  expect(formatDate(moment, true)).toBe('2024-03-05 08:09:07')
  expect(formatDate('')).toBeNull()
  expect(date(moment.getTime(), 'YY.MM.DD')).toBe('24.03.05')
  expect(date(moment.toISOString(), 'MM-DD HH:mm')).toBe('03-05 08:09')
  expect(date('2024-03-05 08:09:07', 'HH:mm:ss')).toBe('08:09:07')
  expect(date('2024-03-05', 'YYYY年MM月DD日 HH')).toBe('2024年03月05日 00')
  expect(date('2024/11/5', 'YYYY.M.D')).toBe('2024.11.5')
  // "--" has fewer than six characters and is returned before parsing. The last text has six, so
  // it is parsed and comes back because the date is invalid.
  expect(['--', null, '尚未确定日期'].map((value) => date(value))).toEqual(['--', '', '尚未确定日期'])
})

// A date alone means local midnight here, while `new Date('2024-03-05')` would take it as UTC.
// With +0800, 08:09:07 is 00:09:07 UTC.
test.each([
  ['2024-03-05 08:09:07', new Date(2024, 2, 5, 8, 9, 7)],
  ['2024-03-05T08:09:07.000', new Date(2024, 2, 5, 8, 9, 7)],
  ['2024/3/5 8:09', new Date(2024, 2, 5, 8, 9)],
  ['2024-03-05', new Date(2024, 2, 5)],
  ['2024-03-05T08:09:07.000+0800', new Date(Date.UTC(2024, 2, 5, 0, 9, 7))],
  [1709597347000, new Date(1709597347000)],
  [null, new Date(NaN)],
  ['尚未确定日期', new Date(NaN)],
])('reads the backend’s date %s the same way on every phone', (text, expected) => {
  expect(readMoment(text)).toEqual(expected)
})

test.each([
  ['2024-02-29T23:59:59', '2024-02-01', '2024-02-29'],
  ['2023-12-31T00:00:00', '2023-12-01', '2023-12-31'],
])('returns the first and last day of the month of %s', (now, first, last) => {
  vi.useFakeTimers({ now: new Date(now) })
  // The last day is day 0 of the next month. In December, month 12 rolls over to January 2024,
  // whose day 0 is 31 December 2023.
  expect(getThisMonth()).toEqual([first, last])
})
