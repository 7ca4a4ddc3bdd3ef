/*
 * Checks the functions that turn the platform's order and driver records into displayed texts,
 * request bodies and file names. Plain object literals are passed in, so no request is sent. Many
 * cases pin a fallback, because the platform's fields may be missing, unknown, or text instead of
 * numbers.
 */
import { expect, test } from 'vitest'
import {
  toDriverRequest,
  getDriverState,
  formatKgToTon,
  getOrderState,
  formatPeriod,
  createSheetName,
  getConfirmMethodError,
  waitQuantity,
} from './outbound'

// At the default three decimals, 987.65 kg is 0.98765 t and rounds to 0.988. `Number` turns
// undefined and "--" into NaN, which must still show as 0.
test.each([
  [500, '0.5'],
  [1000, '1'],
  ['987.65', '0.988'],
  [20_000, '20'],
  [0, '0'],
  ['', '0'],
  [undefined, '0'],
  ['--', '0'],
])('%o kilograms are %s tonnes', (kilograms, tonnes) => {
  expect(formatKgToTon(kilograms)).toBe(tonnes)
})

test('the quantity still to be fetched can be negative', () => {
  expect(waitQuantity({ shouldQuantity: 500, realQuantity: 750 })).toBe('-0.25')
  expect(waitQuantity({ shouldQuantity: 500 })).toBe('0.5')
})

test('an unknown order status is shown as the default, and the platform’s own text comes first', () => {
  // Status 3 has no entry among the order states, so the second argument decides.
  expect(getOrderState({ status: 3 }).text).toBe('待执行')
  expect(getOrderState({ status: 3 }, 1).text).toBe('出仓中')
  expect(getOrderState({ status: '6', statusText: '暂停出库' }).text).toBe('暂停出库')
})

// "排队中" matches no known text or number, so the truck gets the state for entered but keeps the
// platform's wording. `inHouseStatus` wins over a contradicting `status`.
test.each([
  [{ status: 3 }, '未入场'],
  [{ status: 9 }, '已入场'],
  [{}, '已入场'],
  [{ inHouseStatus: '已离场', status: 3 }, '已离场'],
  [{ inHouseStatus: '排队中' }, '排队中'],
  [{ entranceStatus: '2' }, '已离场'],
])('a truck with %o is %s', (driver, text) => {
  expect(getDriverState(driver).text).toBe(text)
})

test('the request to change a truck contains the fields that the platform’s own pages display', () => {
  // Without `id`, the request falls back to `consigneeInfoId`. Method 0 must survive, although a
  // missing method becomes 1.
  const row = { consigneeInfoId: '7', inHouseStatus: '未入场', carNumber: '黑A12345', predictStartDate: '2026-12-02 08:00:00' }
  expect(toDriverRequest({ ...row, outboundConfirmMethod: 0, outboundConfirmOrderList: [{ netWeight: 5 }] })).toMatchObject({
    id: '7',
    outboundConfirmMethod: 0,
    status: 3,
    statusClass: 'not-entered',
    statusText: '未入场',
    arriveTime: '2026-12-02',
    driver: '',
    showSignList: false,
    outboundConfirmOrderList: [{ tare: 0, netWeight: 5, weighingPdfOssId: '' }],
  })
})

test('the signing method can be switched only where the depot allows it, and before the first signature', () => {
  const loads = (...signStatuses: number[]) => ({ outboundConfirmOrderList: signStatuses.map((signStatus) => ({ signStatus })) })
  expect(getConfirmMethodError(loads(1), false)).toContain('不允许')
  expect(getConfirmMethodError(loads(), true)).toContain('暂无数据')
  // One load with status 2 is enough to block the switch.
  expect(getConfirmMethodError(loads(1, 2), true)).toContain('已确认')
  expect(getConfirmMethodError(loads(1), true)).toBe('')
})

test('formats a period with only one day, and removes special characters from file names', () => {
  expect(formatPeriod({ predictEndDate: '2026-12-02 23:59:59' })).toBe('2026-12-02')
  expect(createSheetName(' JJ/1 2 ')).toMatch(/^JJ_1_2_\d+\.pdf$/)
  expect(createSheetName()).toMatch(/^weighing_/)
})
