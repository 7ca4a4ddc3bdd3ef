/*
 * Checks that bookings of the same car give one option despite different spelling, and that
 * bookings without a plate give none.
 */
import { expect, it } from 'vitest'
import { commonCars } from './CommonCars.vue'

it('offers every car of earlier bookings once', () => {
  const cars = commonCars([{ cardNo: '黑A·12345', name: '李强', mobile: '139' }, {}, { cardNo: '黑a12345' }, { cardNo: '吉B1' }])
  expect(cars).toEqual([
    { key: '黑A·12345', sign: '🚚', name: '黑A·12345', note: '司机：李强 139' },
    { key: '吉B·1', sign: '🚚', name: '吉B·1', note: '司机：未注册 --' },
  ])
})
