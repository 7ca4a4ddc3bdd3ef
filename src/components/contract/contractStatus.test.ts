/*
 * Checks how status codes become names, icons, flags and tips, for codes sent as numbers or texts
 * and for codes without a state.
 */
import { expect, it } from 'vitest'
import {
  getSummerStatusName,
  toChartAdvance,
  toChartDelivery,
  toChartDeliveryInfo,
  toChartForward,
  toChartForwardInfo,
  toChartForwardSettle,
} from './contractStatus'

// Null for a delivery and the empty text for an advance equal the value of their 全部 option, yet
// must give no name, because the finder skips that first option.
it.each([
  // Codes are numbers or texts. 0 is a code, a missing value isn't.
  [toChartForward, 8, '履约中'],
  [toChartForward, '7', '待审核'],
  [toChartForward, 13, ''],
  [toChartForward, null, ''],
  [toChartDelivery, 0, '已申购'],
  [toChartDelivery, '5', '点价中'],
  [toChartDelivery, null, ''],
  [toChartDelivery, '', ''],
  [toChartForwardSettle, 1, '点价中'],
  [toChartForwardSettle, '4', '已结算'],
  [toChartAdvance, 1, '待签署'],
  [toChartAdvance, 0, ''],
  [toChartAdvance, '', ''],
  [getSummerStatusName, 1, '待签署'],
  [getSummerStatusName, '16', '已关闭'],
  [getSummerStatusName, '13', ''],
])('%o of %o is "%s"', (getName, status, name) => {
  expect(getName(status)).toBe(name)
})

it('a state may have pictures, and a text while the backend is processing', () => {
  expect(toChartForwardInfo('2')).toMatchObject({ tip: ['系统处理中', '请等待反馈结果'] })
  expect(toChartForwardInfo('2')?.flag).toMatch(/future-icon\/pending-flag.png$/)
  expect(toChartDeliveryInfo(8)?.icon).toMatch(/future-icon\/fail.png$/)
  // State 8 of a protection has an icon but no flag.
  expect(toChartDeliveryInfo(8)?.flag).toBeUndefined()
})
