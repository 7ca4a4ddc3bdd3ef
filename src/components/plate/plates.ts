// Number plates. They are stored as "黑A12345", displayed as "黑A·12345", and typed cell by cell.
import { isVehicleNumber } from '@/utils/vehicle'

const CELL_COUNT = 7

/** Returns the stored form of a plate, or an empty text if there is none: a booking has no plate until a driver accepts it. */
export const normalizePlate = (text?: string | null): string => (text ?? '').replace(/[·\s]/g, '').toUpperCase()

export function formatPlate(text?: string | null): string {
  const plate = normalizePlate(text)
  return plate.length > 2 ? `${plate.slice(0, 2)}·${plate.slice(2)}` : plate
}

/** Whether the plate has a character for each cell of the input field. */
export const isCompletePlate = (plate: string): boolean => normalizePlate(plate).length >= CELL_COUNT

const PROVINCES = '黑吉辽蒙京津冀晋沪苏浙皖闽赣鲁豫鄂湘粤桂琼渝川贵云藏陕甘青宁新'
export const provinces = [...PROVINCES]

/** Matches a province that precedes another one, as when a complete plate is pasted after an existing province. */
const EXTRA_PROVINCE = new RegExp(`^[${PROVINCES}](?=[${PROVINCES}])`)
/** Cleans a typed or pasted plate. Newer plates have eight characters. */
export const cleanPlate = (text: string): string =>
  normalizePlate(text)
    .replace(EXTRA_PROVINCE, '')
    .slice(0, CELL_COUNT + 1)

/** Plates never contain the letters I and O. */
export const plateCharacters = [...'1234567890ABCDEFGHJKLMNPQRSTUVWXYZ']

export interface PlateCells {
  cells: string[]
  /** Index of the cell that was tapped, or that follows the last typed character. */
  chosenIndex?: number
}

export const toPlateCells = (plate: string): PlateCells => ({
  cells: Array.from({ length: plate.length > CELL_COUNT ? CELL_COUNT + 1 : CELL_COUNT }, (_, index) => plate[index] ?? ''),
})
export const toPlateText = ({ cells }: PlateCells): string => cells.join('')

/** Returns the index of the cell for the next character. If all cells are filled, this is the index after the last one. */
function getInsertionIndex({ cells, chosenIndex }: PlateCells): number {
  const empty = cells.indexOf('')
  return chosenIndex ?? (empty < 0 ? cells.length : empty)
}

/** Returns the index of the cell for the next character, or of the last cell if all are filled. */
export const getActiveCellIndex = (plate: PlateCells): number => Math.min(getInsertionIndex(plate), plate.cells.length - 1)

/** Label of a cell for screen readers. */
export const describeCell = (cells: string[], index: number): string => `第${index + 1}位 ${cells[index] || '空'}`

const replaceCharacter = ({ cells }: PlateCells, position: number, character: string) =>
  cells.map((current, index) => (index === position ? character : current))

export function typeCharacter(plate: PlateCells, character: string): PlateCells {
  const index = getActiveCellIndex(plate)
  const longerCells = [...plate.cells, character]
  const isLonger = getInsertionIndex(plate) === plate.cells.length && isVehicleNumber(longerCells.join(''))
  return { cells: isLonger ? longerCells : replaceCharacter(plate, index, character), chosenIndex: index + 1 }
}

/** Erases the current cell, or the previous one if it is empty. The erased cell stays chosen, so that the next character fills it. */
export function eraseCharacter(plate: PlateCells): PlateCells {
  const chosenIndex = getActiveCellIndex(plate)
  const index = plate.cells[chosenIndex] ? chosenIndex : Math.max(chosenIndex - 1, 0)
  // The eighth cell exists only while it has a character.
  return { cells: index === CELL_COUNT ? plate.cells.slice(0, CELL_COUNT) : replaceCharacter(plate, index, ''), chosenIndex: index }
}
