/*
 * Runs the booking form's state without a page and checks how truck tonnes react to limits, typing
 * and grain changes. Each test stores a seller context before calling `useBooking`, which reads it
 * once, and then loads the settings, because the minimum's watcher does nothing until that load
 * has a result.
 */
import { expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { queryDictList } from '@/api/common/dictionary'
import { getGrainControlInit } from '@/api/grainControl'
import type { SeasonQuota } from '@/api/grainControl'
import { setStorage } from '@/device/storage'
import { getExcessMessages } from './bookingLimits'
import { getLockReason } from './truckTonnes'
import { useBooking } from './useBooking'

vi.mock('@/api/common/dictionary')
vi.mock('@/api/grainControl')

test('a refetched limit keeps the tonnes that the user is typing, unless it is less than one truck’s minimum', async () => {
  vi.mocked(queryDictList).mockResolvedValue([])
  setStorage('appointment_seller_context', { mode: 'normal', seller: { seasonDeliveryCode: '482916', quota: '200' } })
  const { booking, settingsLoad, refetchQuota } = effectScope().run(useBooking)!
  await settingsLoad.load()
  const [truck] = booking.drivers
  expect(truck.tonnage).toBe('40')

  const refetchWith = async (recycledTonnage: number) => {
    const farmerInfoList = [{ seasonDeliveryCode: '482916', recycleLimit: 200, recycledTonnage }] as SeasonQuota[]
    vi.mocked(getGrainControlInit).mockResolvedValue({ code: '10000', message: '', data: { plantingInfo: { farmerInfoList } } })
    // `nextTick` lets the watcher of the minimum run, as it isn't synchronous.
    await refetchQuota()
    await nextTick()
    return [booking.seller.quota, truck.tonnage]
  }
  truck.tonnage = '4'
  // 200 - 50.223 is cut to 149.77. The minimum stays 40, so its watcher doesn't fire and the
  // unfinished "4" survives.
  expect(await refetchWith(50.223)).toEqual(['149.77', '4'])
  // Only 26.77 tonnes remain, so the effective minimum drops below 40 and replaces the typed
  // number.
  expect(await refetchWith(173.223)).toEqual(['26.77', '26.77'])
})

test('a last truck that carries the rest follows the other trucks and the grain, and entered tonnes are never lost', async () => {
  // The permit covers 83.34 tonnes of corn, but only 25 tonnes of soybeans, which is less than a truck's minimum of 40.
  const proportions = [{ key: '大豆', value: '6', remark: '' }]
  vi.mocked(queryDictList).mockImplementation(async (key) => (key === 'GreenChannelProportion' ? proportions : []))
  setStorage('appointment_seller_context', { mode: 'agriGreen', seller: { greenQuota: '4.167' } })
  const { booking, settingsLoad, addDriver, removeDriver, setTonnage } = effectScope().run(useBooking)!
  await settingsLoad.load()
  const readTrucks = () => booking.drivers.map(({ tonnage }, index) => tonnage + (getLockReason(booking, index) && ' locked'))

  setTonnage(booking.drivers[0], '80')
  addDriver()
  expect(readTrucks()).toEqual(['80', '3.34 locked'])
  // The rest is what the first truck leaves, capped at 40: 83.34 - 79 = 4.34. At 83.34 nothing is
  // left, so the previous 4.34 stays.
  for (const [typed, rest] of [
    ['8', '40'],
    ['', '40'],
    ['7', '40'],
    ['79', '4.34 locked'],
    ['83.34', '4.34 locked'],
    ['40', '40'],
  ]) {
    setTonnage(booking.drivers[0], typed)
    expect(readTrucks()).toEqual([typed, rest])
  }
  addDriver()
  expect(readTrucks()).toEqual(['40', '40', '3.34 locked'])
  removeDriver(booking.drivers[1])
  expect(readTrucks()).toEqual(['40', '40'])

  setTonnage(booking.drivers[0], '45')
  booking.selectedGrainVariety = 'soybean'
  await nextTick()
  // Each truck gets the whole limit of 25, so together they exceed it by 25. `enteredTonnage`
  // still holds 45, which corn brings back.
  expect(readTrucks()).toEqual(['25 locked', '25 locked'])
  expect(getExcessMessages(booking)).toEqual(['比农资绿通权限多25吨，请减少吨数或车辆'])
  booking.selectedGrainVariety = 'corn'
  await nextTick()
  expect(readTrucks()).toEqual(['45', '38.34 locked'])

  setTonnage(booking.drivers[0], '40')
  // Typing clears `tonnageLimited`, so the 60 below no longer changes this truck, although both
  // exceed the permit.
  setTonnage(booking.drivers[1], '43')
  setTonnage(booking.drivers[0], '60')
  expect(readTrucks()).toEqual(['60', '43'])
})
