// Number plates: as they are kept ("黑A12345"), as they are shown ("黑A·12345"), and cell by cell under the car keyboard.
import { isVehicleNumber } from '@/utils/vehicle'

const CELLS = 7

/** A booking that no driver has accepted has no plate yet. */
export const normalizePlate = (text?: string | null): string => (text ?? '').replace(/[·\s]/g, '').toUpperCase()

export function formatPlate(text?: string | null): string {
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
export const cleanPlate = (text: string): string =>
  normalizePlate(text)
    .replace(DOUBLE, '')
    .slice(0, CELLS + 1)

/** No plate has an I or an O. */
export const plateCharacters = [...'1234567890ABCDEFGHJKLMNPQRSTUVWXYZ']

export interface PlateCells {
  cells: string[]
  /** The one that was tapped, or that follows from what was typed. */
  chosen?: number
}

export const toPlateCells = (plate: string): PlateCells => ({
  cells: Array.from({ length: plate.length > CELLS ? CELLS + 1 : CELLS }, (_, place) => plate[place] ?? ''),
})
export const toPlateText = ({ cells }: PlateCells): string => cells.join('')

/** One more than there are cells where all of them are typed. */
function next({ cells, chosen }: PlateCells): number {
  const empty = cells.indexOf('')
  return chosen ?? (empty < 0 ? cells.length : empty)
}

/** Where the next character goes, unless it gets a cell of its own. */
export const currentCellIndex = (plate: PlateCells): number => Math.min(next(plate), plate.cells.length - 1)

/** For those who listen. */
export const cellName = (cells: string[], place: number): string => `第${place + 1}位 ${cells[place] || '空'}`

const put = ({ cells }: PlateCells, place: number, sign: string) => cells.map((old, index) => (index === place ? sign : old))

export function typeCharacter(plate: PlateCells, sign: string): PlateCells {
  const place = currentCellIndex(plate)
  const longer = [...plate.cells, sign]
  const isLonger = next(plate) === plate.cells.length && isVehicleNumber(longer.join(''))
  return { cells: isLonger ? longer : put(plate, place, sign), chosen: place + 1 }
}

/** The cell stays chosen, so that the right sign takes the place of the wrong one. From an empty one it goes on to the one before. */
export function eraseCharacter(plate: PlateCells): PlateCells {
  const chosen = currentCellIndex(plate)
  const place = plate.cells[chosen] ? chosen : Math.max(chosen - 1, 0)
  // The eighth one is only there with its sign.
  return { cells: place === CELLS ? plate.cells.slice(0, CELLS) : put(plate, place, ''), chosen: place }
}
