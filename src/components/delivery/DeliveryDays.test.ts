/*
 * Checks the labels and values of the selectable delivery days.
 */
import { expect, it } from 'vitest'
import { getDeliveryDays } from './DeliveryDays.vue'

it('offers five days, across the turn of the year, but none after the last delivery day', () => {
  // Months count from 0, so 11 is December. At 23:59 it is still the 30th.
  const from = new Date(2026, 11, 30, 23, 59)
  expect(getDeliveryDays({ from }).map(({ label }) => label)).toEqual(['今天12月30日', '明天12月31日', '后天1月1日', '1月2日', '1月3日'])
  expect(getDeliveryDays({ from, nameSuffix: ' ', lastAcceptanceDay: '2026-12-31 00:00:00' })).toEqual([
    { value: '2026-12-30', label: '今天 12月30日' },
    { value: '2026-12-31', label: '明天 12月31日' },
  ])
})
