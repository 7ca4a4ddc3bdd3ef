/*
 * Checks that plates differing only in letter case and the dot give one option, and that the first
 * booking's driver is kept.
 */
import { expect, it } from 'vitest'
import { createTruckOptions } from './CommonTrucks.vue'

it('offers each truck of earlier bookings once', () => {
  const trucks = createTruckOptions([{ cardNo: '黑A·12345', name: '李强', mobile: '139' }, {}, { cardNo: '黑a12345' }, { cardNo: '吉B1' }])
  expect(trucks).toEqual([
    { value: '黑A·12345', emoji: '🚚', name: '黑A·12345', note: '司机：李强 139' },
    { value: '吉B·1', emoji: '🚚', name: '吉B·1', note: '司机：未注册 --' },
  ])
})
