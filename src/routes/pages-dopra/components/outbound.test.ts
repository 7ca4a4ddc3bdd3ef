import { expect, test } from 'vitest'
import { driverRecord, driverState, formatKgToTon, orderState, period, sheetName, switchHindrance, waitQuantity } from './outbound'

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

test('what is still to be fetched may be less than nothing', () => {
  expect(waitQuantity({ shouldQuantity: 500, realQuantity: 750 })).toBe('-0.25')
  expect(waitQuantity({ shouldQuantity: 500 })).toBe('0.5')
})

test('an unknown state waits in the list and is under way on its own page', () => {
  expect(orderState({ status: 3 }).text).toBe('待执行')
  expect(orderState({ status: 3 }, 1).text).toBe('出仓中')
  expect(orderState({ status: '6', statusText: '暂停出库' }).text).toBe('暂停出库')
})

test.each([
  [{ status: 3 }, '未入场'],
  [{ status: 9 }, '已入场'],
  [{}, '已入场'],
  [{ inHouseStatus: '已离场', status: 3 }, '已离场'],
  [{ inHouseStatus: '排队中' }, '排队中'],
  [{ entranceStatus: '2' }, '已离场'],
])('a truck with %o is %s', (driver, text) => {
  expect(driverState(driver).text).toBe(text)
})

test('a driver goes back with what the platform’s own pages show of it', () => {
  const row = { consigneeInfoId: '7', inHouseStatus: '未入场', carNumber: '黑A12345', predictStartDate: '2026-12-02 08:00:00' }
  expect(driverRecord({ ...row, outboundConfirmMethod: 0, outboundConfirmOrderList: [{ netWeight: 5 }] })).toMatchObject({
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

test('the way of signing changes only where it may, and before the first signature', () => {
  const loads = (...states: number[]) => ({ outboundConfirmOrderList: states.map((signStatus) => ({ signStatus })) })
  expect(switchHindrance(loads(1), false)).toContain('不允许')
  expect(switchHindrance(loads(), true)).toContain('暂无数据')
  expect(switchHindrance(loads(1, 2), true)).toContain('已确认')
  expect(switchHindrance(loads(1), true)).toBe('')
})

test('a period with one day, and a sheet with signs that no file may have', () => {
  expect(period({ predictEndDate: '2026-12-02 23:59:59' })).toBe('2026-12-02')
  expect(sheetName(' JJ/1 2 ')).toMatch(/^JJ_1_2_\d+\.pdf$/)
  expect(sheetName()).toMatch(/^weighing_/)
})
