// Number plates: as they are kept ("黑A12345"), as they are shown ("黑A·12345"), and cell by cell under the car keyboard.

const CELLS = 7

/** A booking that no driver has accepted has no plate yet. */
export const normalizePlate = (text?: string | null): string => (text ?? '').replace(/[·\s]/g, '').toUpperCase()

export function showPlate(text?: string | null): string {
  const plate = normalizePlate(text)
  return plate.length > 2 ? `${plate.slice(0, 2)}·${plate.slice(2)}` : plate
}

/** All of its cells are filled: a province alone names no car. */
export const isWholePlate = (plate: string): boolean => normalizePlate(plate).length >= CELLS

const PROVINCES = '黑吉辽蒙京津冀晋沪苏浙皖闽赣鲁豫鄂湘粤桂琼渝川贵云藏陕甘青宁新'
export const provinces = [...PROVINCES]

/** One stands there already when a whole plate is typed or pasted behind it. */
const DOUBLE = new RegExp(`^[${PROVINCES}](?=[${PROVINCES}])`)
/** The newest plates have eight characters. */
export const plateTyped = (text: string): string =>
  normalizePlate(text)
    .replace(DOUBLE, '')
    .slice(0, CELLS + 1)

/** No plate has an I or an O. */
export const signs = [...'1234567890ABCDEFGHJKLMNPQRSTUVWXYZ']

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

/** For those who listen. */
export const cellName = (cells: string[], place: number): string => `第${place + 1}位 ${cells[place] || '空'}`

const put = ({ cells }: PlateCells, place: number, sign: string) => cells.map((old, index) => (index === place ? sign : old))

export function typed(plate: PlateCells, sign: string): PlateCells {
  const place = placeOf(plate)
  return { cells: put(plate, place, sign), chosen: Math.min(place + 1, CELLS - 1) }
}

export function erased(plate: PlateCells): PlateCells {
  const place = placeOf(plate)
  return { cells: put(plate, place, ''), chosen: Math.max(place - 1, 0) }
}
