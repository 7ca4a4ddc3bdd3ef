import { expect, test } from 'vitest'
import { quantityWarning, wetTonnes } from './quantity'

const steps = (grain: string, least: number) => `${grain}签约数量需为10的整数倍，且不能小于${least}吨`
const range = (grain: string, most: number, least: number) => `${grain}最多可签约${most}吨，最少签约数量为${least}吨`
const full = '当前签约库点已达签约上限，请联系相关服务人员'

test.each([
  // Nothing chosen yet.
  ['玉米', '', undefined, ''],
  ['玉米', '-20', undefined, ''],
  ['玉米', 'abc', undefined, ''],
  ['玉米', '205', undefined, steps('玉米', 200)],
  ['玉米', '200.5', undefined, steps('玉米', 200)],
  ['玉米', '190', undefined, range('玉米', 10000, 200)],
  ['玉米', '200', undefined, ''],
  ['玉米', '10000', undefined, ''],
  ['玉米', '20000', undefined, range('玉米', 10000, 200)],
  ['黄大豆', '150', undefined, ''],
  ['黄大豆', '155', undefined, steps('黄大豆', 100)],
  // With a depot that takes so many tonnes more.
  ['玉米', '300', 100, full],
  ['玉米', '305', 100, steps('玉米', 200)],
  ['黄大豆', '160', 150, range('黄大豆', 150, 100)],
  ['玉米', '200', 200, ''],
  ['玉米', '210', 200, range('玉米', 200, 200)],
  ['玉米', '20000', 30000, range('玉米', 10000, 200)],
  ['玉米', '300', 0, full],
])('%s, %s t with room for %s: %s', (grain, quantity, room, warning) => {
  expect(quantityWarning({ grain, quantity, remainingTonnes: room })).toBe(warning)
})

test.each([
  ['300', '0.8', '375.0000'],
  ['300', '', '300.0000'],
  // Not told yet.
  ['300', undefined, 0],
  ['300', 0, '300.0000'],
  ['200', '0.81', '246.9136'],
  ['', '0.8', 0],
  ['-10', '0.8', 0],
])('%s t of dry corn at %s are %s t of wet corn', (quantity, share, wet) => {
  expect(wetTonnes(quantity, share)).toBe(wet)
})
