// Number plates: as they are kept ("黑A12345"), as they are shown ("黑A·12345"), and cell by cell under the car keyboard.
import type { DriverRecord } from '@/api/grainControl'
import type { Pick } from './PickSheet.vue'

/** A booking that no driver has accepted has no plate yet. */
export const normalizePlate = (text?: string | null): string => (text ?? '').replace(/[·\s]/g, '').toUpperCase()

export function showPlate(text?: string | null): string {
  const plate = normalizePlate(text)
  return plate.length > 2 ? `${plate.slice(0, 2)}·${plate.slice(2)}` : plate
}

export const provinces = [...'黑吉辽蒙京津冀晋沪苏浙皖闽赣鲁豫鄂湘粤桂琼渝川贵云藏陕甘青宁新']
/** No plate has an I or an O. */
export const signs = [...'1234567890ABCDEFGHJKLMNPQRSTUVWXYZ']

const CELLS = 7

export interface PlateCells {
  cells: string[]
  /** The one that was tapped, or that follows from what was typed. */
  chosen?: number
}

export const cellsOf = (plate: string): PlateCells => ({ cells: Array.from({ length: CELLS }, (_, place) => plate[place] ?? '') })
export const plateOf = ({ cells }: PlateCells): string => cells.join('')

/** Where the next character goes. */
export function placeOf({ cells, chosen }: PlateCells): number {
  if (chosen !== undefined) return chosen
  const empty = cells.indexOf('')
  return empty < 0 ? CELLS - 1 : empty
}

const put = ({ cells }: PlateCells, place: number, sign: string) => cells.map((old, index) => (index === place ? sign : old))

export function typed(plate: PlateCells, sign: string): PlateCells {
  const place = placeOf(plate)
  return { cells: put(plate, place, sign), chosen: Math.min(place + 1, CELLS - 1) }
}

export function erased(plate: PlateCells): PlateCells {
  const place = placeOf(plate)
  return { cells: put(plate, place, ''), chosen: Math.max(place - 1, 0) }
}

/** Each car once, whichever way its plate was written; the first booking tells who drove it. */
export function commonCars(bookings: DriverRecord[]): Pick[] {
  const cars = new Map<string, Pick>()
  for (const { cardNo, name, mobile } of bookings) {
    const key = showPlate(cardNo)
    if (key && !cars.has(key)) cars.set(key, { key, name: `🚚 ${key}`, note: `司机：${name || '未注册'} ${mobile || '--'}` })
  }
  return [...cars.values()]
}
