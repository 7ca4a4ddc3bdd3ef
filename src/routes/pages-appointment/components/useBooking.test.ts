import { expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { queryDictList } from '@/api/common/dictionary'
import { getGrainControlInit } from '@/api/grainControl'
import type { SeasonQuota } from '@/api/grainControl'
import { setStorage } from '@/device/storage'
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
    await refetchQuota()
    await nextTick()
    return [booking.seller.quota, truck.tonnage]
  }
  truck.tonnage = '4'
  expect(await refetchWith(50.223)).toEqual(['149.77', '4'])
  expect(await refetchWith(173.223)).toEqual(['26.77', '26.77'])
})
