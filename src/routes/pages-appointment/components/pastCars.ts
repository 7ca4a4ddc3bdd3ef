import type { DriverRecord } from '@/api/grainControl'
import { showPlate } from '@/components/plate/plates'
import type { Pick } from './PastPickSheet.vue'

/** Each car once, whichever way its plate was written; the first booking tells who drove it. */
export function commonCars(bookings: DriverRecord[]): Pick[] {
  const cars = new Map<string, Pick>()
  for (const { cardNo, name, mobile } of bookings) {
    const key = showPlate(cardNo)
    if (key && !cars.has(key)) cars.set(key, { key, sign: '🚚', name: key, note: `司机：${name || '未注册'} ${mobile || '--'}` })
  }
  return [...cars.values()]
}
